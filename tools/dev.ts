import { spawn } from 'node:child_process'

/** The shop server, which restarts when its code changes, and the app with hot reload in front of it. */
const processes = [
  spawn(process.execPath, ['--watch', 'server/main.ts'], { stdio: 'inherit' }),
  spawn(process.execPath, ['node_modules/vite/bin/vite.js'], { stdio: 'inherit' }),
]
for (const child of processes) child.on('exit', () => processes.forEach((other) => other.kill()))
