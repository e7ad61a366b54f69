import { once } from 'node:events'
import { createServer, type AddressInfo, type Socket } from 'node:net'

/** A row on paper, as it can be read there */
export interface PrintedRow {
  text: string
  /** In letters of double height, and of double width */
  tall: boolean
  wide: boolean
}

const columns = 32
const widthOf = (letter: string) => (letter > '~' ? 2 : 1)

/** Real ones break wherever the paper ends. */
function physicalRows(text: string, size: number) {
  const [tall, wide] = [(size & 0x07) > 0, (size & 0x70) > 0]
  const rows = ['']
  let width = 0
  for (const letter of text) {
    width += widthOf(letter) * (wide ? 2 : 1)
    if (width > columns) {
      rows.push('')
      width = widthOf(letter) * (wide ? 2 : 1)
    }
    rows.push(rows.pop()! + letter)
  }
  return rows.map((text) => ({ text, tall, wide }))
}

/** The commands that it knows, and a row of text: what it doesn't know stands on the paper as it came. */
const next = /^(?:\x1b(@)|\x1bd([^])|\x1d!([^])|\x1dV([^])|\x10\x04([^])|([^\n\x10\x1b\x1d]*)\n)/

/**
 * A receipt printer of the network, of 58 mm and with one connection at a time. `hears` is called with
 * each sheet that it cuts.
 */
export function receiptPrinter(hears: (sheet: PrintedRow[]) => void = () => {}) {
  const printer = {
    /** What it has cut so far */
    sheets: [] as PrintedRow[][],
    /** Its roll ends after so many more. What it had still to print is gone. */
    rowsLeft: Infinity,
    /** Some answer no questions, and never close their side: those take several connections. */
    isPlain: false,
    /** Others end each connection as if it had broken off. */
    isRude: false,
    /** Its cable is pulled out after so many more bytes. */
    bytesLeft: Infinity,
    /** It isn't the cable but its power: nobody ends the connection, and no other is taken. */
    fallsSilent: false,
    /** It answers only once a sheet is printed, which takes so many seconds; a deaf one forgets what it was asked then. */
    secondsForSheet: 0,
    isDeaf: false,
    port: 0,
    /** At the port that it had before, unless another is named */
    async plugIn(port?: number): Promise<void> {
      server.listen(port ?? printer.port, '127.0.0.1')
      await once(server, 'listening')
      printer.port = (server.address() as AddressInfo).port
    },
    async pullOut(): Promise<void> {
      for (const socket of sockets) socket.resetAndDestroy()
      sockets.clear()
      if (server.listening) await new Promise((resolve) => server.close(resolve))
    },
  }
  const sockets = new Set<Socket>()
  let sheet: PrintedRow[] = []
  let letters = 0
  let printedAt = 0

  function answer(socket: Socket) {
    const status = () => socket.writable && socket.write(Buffer.of(printer.rowsLeft > 0 ? 0x12 : 0x72))
    const left = printedAt - performance.now()
    if (left <= 0) status()
    else if (!printer.isDeaf) setTimeout(status, left)
  }

  function read(heard: string, socket: Socket) {
    for (let found = next.exec(heard); found; found = next.exec(heard)) {
      heard = heard.slice(found[0].length)
      const [, start, , size, cut, question, text] = found
      if (start) letters = 0
      if (size) letters = size.charCodeAt(0)
      if (question && !printer.isPlain) answer(socket)
      if (text !== undefined)
        for (const row of physicalRows(new TextDecoder('gb18030').decode(Buffer.from(text, 'latin1')), letters))
          if (printer.rowsLeft-- > 0) sheet.push(row)
      if (cut) printedAt = performance.now() + 1000 * printer.secondsForSheet
      if (cut && printer.rowsLeft > 0) {
        printer.sheets.push(sheet)
        hears(sheet)
        sheet = []
      }
    }
    return heard
  }

  const server = createServer({ allowHalfOpen: true }, (socket) => {
    if (printer.bytesLeft <= 0 || (sockets.size && !printer.isPlain)) return void socket.resetAndDestroy()
    sockets.add(socket)
    let heard = ''
    socket.on('data', (data: Buffer) => {
      heard = read(heard + data.subarray(0, printer.bytesLeft).toString('latin1'), socket)
      printer.bytesLeft -= data.length
      if (printer.bytesLeft > 0) return
      if (printer.fallsSilent) socket.pause()
      else void printer.pullOut()
    })
    socket.on('end', () => (printer.isRude ? socket.resetAndDestroy() : printer.isPlain || socket.end()))
    socket.on('error', () => {})
    socket.on('close', () => sockets.delete(socket))
  })
  return printer
}
