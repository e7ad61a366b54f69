import { resolve } from 'node:path'
import { readPrinters } from './shop/printers/addresses.ts'
import { quit, refuse } from './shop/refusal.ts'

/** What the people who run a shop may set; the README lists it with what it means. Set to nothing, it isn't set. */
export function readSettings(env: Record<string, string | undefined>) {
  const given = (name: string) => env[name] || undefined
  const wrong = (name: string, hint: string) => refuse(`${name}=${env[name]} 无效，请填${hint}`)

  const number = (name: string, usual: number, [least, most]: [number, number]) => {
    const value = Number(given(name) ?? usual)
    return Number.isInteger(value) && value >= least && value <= most ? value : wrong(name, `${least}到${most}的整数`)
  }
  const matching = (name: string, pattern: RegExp, hint: string) => {
    const text = given(name)
    return text === undefined || pattern.test(text) ? text : wrong(name, hint)
  }
  /** By its full name: the system takes "UTC+8" for eight hours west, and a slip or "+08:00" for Greenwich. */
  const timeZone = () => {
    const name = given('TIME_ZONE') ?? 'Asia/Shanghai'
    try {
      if (/^[a-z]/i.test(name)) return new Intl.DateTimeFormat('en', { timeZone: name }).resolvedOptions().timeZone
    } catch {
      // No such place
    }
    return wrong('TIME_ZONE', '时区名称，例如 Asia/Shanghai')
  }

  const [certificate, certificateKey] = [given('CERTIFICATE'), given('CERTIFICATE_KEY')]
  if (!certificate !== !certificateKey) refuse('CERTIFICATE 和 CERTIFICATE_KEY 要一起设置，现在只有其中一个')
  const demoPassword = given('DEMO_PASSWORD')
  if (demoPassword && demoPassword.length < 6) refuse('DEMO_PASSWORD 至少6位')
  return {
    port: number('PORT', 3000, [0, 65535]),
    host: given('HOST') ?? '127.0.0.1',
    data: resolve(given('DATA') ?? 'data'),
    owner: matching('OWNER', /^1\d{10}$/, '老板的11位手机号码'),
    tryPayments: matching('TRY_PAYMENTS', /^1$/, '1，或者不设置') !== undefined,
    demoPassword,
    timeZone: timeZone(),
    /** Minutes that a party keeps its table, and that a reserved table waits for guests who are late. */
    mealMinutes: number('MEAL_MINUTES', 120, [1, 1440]),
    lateMinutes: number('LATE_MINUTES', 60, [0, 1440]),
    printers: readPrinters(given('PRINTERS') ?? '', (hint) => wrong('PRINTERS', hint)),
    certificate,
    certificateKey,
  }
}

function settingsOrQuit() {
  try {
    return readSettings(process.env)
  } catch (error) {
    return quit(error)
  }
}
export const settings = settingsOrQuit()
