import { spawn } from 'node:child_process'

/** The shop server, which restarts when its code changes, and the app with hot reload in front of it. */
const processes = [
  spawn(process.execPath, ['--watch', 'server/main.ts'], { stdio: 'inherit' }),
  spawn(process.execPath, ['node_modules/vite/bin/vite.js'], { stdio: 'inherit' }),
]
const stop = () => processes.forEach((child) => child.kill())
for (const child of processes) child.on('exit', stop)
process.once('SIGTERM', stop)
