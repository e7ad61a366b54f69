import { isIP } from 'node:net'

export interface Address {
  host: string
  port: number
}

const usualPort = 9100

/** A name, or an IP address. What ends in a number is nobody's name. */
function readAddress(text: string): Address | undefined {
  const [, host = '', port = usualPort] = /^\[?(.*?)\]?(?::(\d+))?$/.exec(isIP(text) ? `[${text}]` : text)!
  const isName = /^[a-z\d][\w-]*(\.[\w-]+)*$/i.test(host) && !/(^|\.)\d+$/.test(host)
  if (!(isName || isIP(host)) || !(Number(port) > 0 && Number(port) < 65536)) return
  return { host: host.toLowerCase(), port: Number(port) }
}

/**
 * Where paper comes out: "192.168.1.50,凉菜=192.168.1.51:9101". Each address stands under the name of what it prints,
 * and one without a name prints all the rest. `wrong` refuses what can't be one.
 */
export function readPrinters(text: string, wrong: (hint: string) => never) {
  const addresses = new Map<string, Address>()
  for (const part of text.split(/[,，]/).filter((part) => part.trim())) {
    const [name, address] = part.includes('=') ? part.split(/=(.*)/).map((side) => side.trim()) : ['', part.trim()]
    const found = readAddress(address!) ?? wrong(`打印机的地址，例如 192.168.1.50，而不是“${address}”`)
    if (addresses.has(name!)) wrong('每台打印机各自打印什么，例如 192.168.1.50,凉菜=192.168.1.51')
    addresses.set(name!, found)
  }
  return addresses
}
