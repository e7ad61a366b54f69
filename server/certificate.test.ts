/*
 * Writes a self-signed pair with a chosen end into a temporary folder, hands both paths to
 * `certificate`, and compares what comes back and what was logged.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { generate } from 'selfsigned'
import { expect, onTestFinished, test, vi } from 'vitest'
import { certificate } from './certificate.ts'

test.each([
  [1, []],
  [-1, [['证书已过期，手机会拒绝打开，请更换 CERTIFICATE。']]],
])(
  'a certificate of the shop’s own that ends in %i days serves phones, and says so once it has run out',
  async (days, said) => {
    const data = mkdtempSync(join(tmpdir(), 'certificate-'))
    const log = vi.spyOn(console, 'log').mockImplementation(() => {})
    // Registered before anything can fail, so the console and the folder are restored after a
    // failed expectation too.
    onTestFinished(() => {
      log.mockRestore()
      rmSync(data, { recursive: true })
    })
    const day = (from: number) => new Date(Date.now() + from * 24 * 3600_000)
    const { cert, private: key } = await generate([], { notBeforeDate: day(-30), notAfterDate: day(days) })
    const files = { certificate: join(data, 'shop.pem'), certificateKey: join(data, 'shop.key') }
    writeFileSync(files.certificate, cert)
    writeFileSync(files.certificateKey, key)
    // The same text as was written proves that the given file is served, even expired, and no new
    // one made.
    expect(String((await certificate({ data, ...files })).cert)).toBe(cert)
    expect(log.mock.calls).toEqual(said)
  },
)
