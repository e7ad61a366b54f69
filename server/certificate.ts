import { createPrivateKey, X509Certificate } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { generate } from 'selfsigned'
import { networkAddresses } from './addresses.ts'
import { refuse } from './shop/refusal.ts'

interface Names {
  data: string
  certificate?: string
  certificateKey?: string
}

/**
 * The shop's own certificate, or one made at the first start and again when it expires; each phone has
 * to accept it once.
 */
export async function certificate({ data, certificate, certificateKey }: Names) {
  const files = [certificate ?? join(data, 'certificate.pem'), certificateKey ?? join(data, 'certificate.key')] as const
  const found = read(...files)
  const isValid = found !== undefined && new X509Certificate(found.cert).validToDate.getTime() > Date.now()
  if (certificate || certificateKey) {
    if (found && !isValid) console.log('证书已过期，手机会拒绝打开，请更换 CERTIFICATE。')
    return found ?? refuse(`证书无法使用，请检查 CERTIFICATE 和 CERTIFICATE_KEY（${files.join('，')}）`)
  }
  if (isValid) return found

  const { cert, private: key } = await generate([{ name: 'commonName', value: 'Varnoli' }], {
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
  writeFileSync(files[1], key, { mode: 0o600 })
  writeFileSync(files[0], cert)
  return { cert, key }
}

/** Nothing when one of the files is lost or unreadable, or they don't belong together. */
function read(certificate: string, certificateKey: string) {
  try {
    const [cert, key] = [readFileSync(certificate), readFileSync(certificateKey)]
    return new X509Certificate(cert).checkPrivateKey(createPrivateKey(key)) ? { cert, key } : undefined
  } catch {
    return undefined
  }
}
