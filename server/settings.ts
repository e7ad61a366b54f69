import { resolve } from 'node:path'

const { env } = process

/** What the people who run a shop may set; the README lists them with what they mean. */
export const settings = {
  port: Number(env.PORT ?? 3000),
  host: env.HOST ?? '127.0.0.1',
  data: resolve(env.DATA ?? 'data'),
  demoPassword: env.DEMO_PASSWORD,
  timeZone: env.TIME_ZONE ?? 'Asia/Shanghai',
  certificate: env.CERTIFICATE,
  certificateKey: env.CERTIFICATE_KEY,
}
