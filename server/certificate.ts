import { X509Certificate } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { generate } from 'selfsigned'
import { networkAddresses } from './addresses.ts'

interface Names {
  data: string
  certificate?: string
  certificateKey?: string
}

const isValid = (file: string) =>
  existsSync(file) && new X509Certificate(readFileSync(file)).validToDate.getTime() > Date.now()

/** The shop's own certificate, or one made at the first start and again when it expires; each phone has to accept it once. */
export async function certificate({ data, certificate, certificateKey }: Names) {
  const cert = certificate ?? join(data, 'certificate.pem')
  const key = certificateKey ?? join(data, 'certificate.key')
  if (!certificate && !isValid(cert)) {
    const made = await generate([{ name: 'commonName', value: 'Varnoli' }], {
      keyType: 'ec',
      notAfterDate: new Date(Date.now() + 820 * 24 * 3600_000),
      extensions: [
        { name: 'basicConstraints', cA: false },
        { name: 'extKeyUsage', serverAuth: true },
        {
          name: 'subjectAltName',
          altNames: [
            { type: 2, value: 'localhost' },
            ...['127.0.0.1', ...networkAddresses()].map((ip) => ({ type: 7 as const, ip })),
          ],
        },
      ],
    })
    writeFileSync(key, made.private, { mode: 0o600 })
    writeFileSync(cert, made.cert)
  }
  return { cert: readFileSync(cert), key: readFileSync(key) }
}
