/*
 * Checks `readSettings` on plain objects: the values that stand when nothing is given, and the
 * sentence that a bad value throws. Importing `settings.ts` also reads the real `process.env`, so
 * a bad variable in the shell ends in `quit` before a test runs.
 */
import { expect, test } from 'vitest'
import { readSettings } from './settings.ts'

test('what is set to nothing is not set', () => {
  const usual = readSettings({})
  const names = ['PORT', 'HOST', 'DATA', 'OWNER', 'TRY_PAYMENTS', 'DEMO_PASSWORD', 'TIME_ZONE', 'MEAL_MINUTES']
  // Without the step from '' to undefined, `Number('')` would make the port 0 instead of 3000, and
  // `MEAL_MINUTES` would be refused as below 1.
  expect(readSettings(Object.fromEntries(names.map((name) => [name, ''])))).toEqual(usual)
  expect(usual).toMatchObject({ host: '127.0.0.1', port: 3000, timeZone: 'Asia/Shanghai', tryPayments: false })
  // The system knows names in this spelling alone.
  expect(readSettings({ TIME_ZONE: 'asia/urumqi', PORT: '0' })).toMatchObject({ timeZone: 'Asia/Urumqi', port: 0 })
})

// Each row leaves the other settings at their usual values, so the refusal can only come from what
// the row sets.
test.each([
  [{ PORT: 'abc' }, 'PORT=abc 无效，请填0到65535的整数'],
  [{ PORT: '70000' }, 'PORT=70000 无效，请填0到65535的整数'],
  [{ MEAL_MINUTES: 'two' }, 'MEAL_MINUTES=two 无效，请填1到1440的整数'],
  [{ MEAL_MINUTES: '0' }, 'MEAL_MINUTES=0 无效，请填1到1440的整数'],
  [{ LATE_MINUTES: '-5' }, 'LATE_MINUTES=-5 无效，请填0到1440的整数'],
  [{ TIME_ZONE: 'UTC+8' }, 'TIME_ZONE=UTC+8 无效，请填时区名称，例如 Asia/Shanghai'],
  [{ TIME_ZONE: '+08:00' }, 'TIME_ZONE=+08:00 无效，请填时区名称，例如 Asia/Shanghai'],
  [{ TIME_ZONE: 'Asia/Shangai' }, 'TIME_ZONE=Asia/Shangai 无效，请填时区名称，例如 Asia/Shanghai'],
  [{ OWNER: '1390000' }, 'OWNER=1390000 无效，请填老板的11位手机号码'],
  [{ TRY_PAYMENTS: 'no' }, 'TRY_PAYMENTS=no 无效，请填1，或者不设置'],
  [{ DEMO_PASSWORD: '12345' }, 'DEMO_PASSWORD 至少6位'],
  [{ PRINTERS: '热菜' }, 'PRINTERS=热菜 无效，请填打印机的地址，例如 192.168.1.50，而不是“热菜”'],
  [
    { PRINTERS: '192.168.1.50，凉菜=192.168.1.500' },
    'PRINTERS=192.168.1.50，凉菜=192.168.1.500 无效，请填打印机的地址，例如 192.168.1.50，而不是“192.168.1.500”',
  ],
  [{ PRINTERS: 'a:70000' }, 'PRINTERS=a:70000 无效，请填打印机的地址，例如 192.168.1.50，而不是“a:70000”'],
  [
    { PRINTERS: '10.0.0.1,10.0.0.2' },
    'PRINTERS=10.0.0.1,10.0.0.2 无效，请填每台打印机各自打印什么，例如 192.168.1.50,凉菜=192.168.1.51',
  ],
  [{ CERTIFICATE_KEY: 'shop.key' }, 'CERTIFICATE 和 CERTIFICATE_KEY 要一起设置，现在只有其中一个'],
  [{ CERTIFICATE: 'shop.pem' }, 'CERTIFICATE 和 CERTIFICATE_KEY 要一起设置，现在只有其中一个'],
])('%o is answered in a sentence', (env, sentence) => {
  // An Error makes `toThrow` compare the whole message; a bare string would pass on a part of it.
  expect(() => readSettings(env)).toThrow(new Error(sentence))
})
