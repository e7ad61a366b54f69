import { resolve } from 'node:path'

const { env } = process

/** What the people who run a shop may set; the README lists them with what they mean. */
export const settings = {
  port: Number(env.PORT ?? 3000),
  host: env.HOST ?? '127.0.0.1',
  data: resolve(env.DATA ?? 'data'),
  demoPassword: env.DEMO_PASSWORD,
  timeZone: env.TIME_ZONE ?? 'Asia/Shanghai',
  /** Minutes that a party keeps its table, and that a reserved table waits for guests who are late. */
  mealMinutes: Number(env.MEAL_MINUTES ?? 120),
  lateMinutes: Number(env.LATE_MINUTES ?? 60),
  certificate: env.CERTIFICATE,
  certificateKey: env.CERTIFICATE_KEY,
}
