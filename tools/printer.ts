import { styleText } from 'node:util'
import { quit, Refusal } from '../server/shop/refusal.ts'
import { receiptPrinter } from '../server/testing/printer.ts'

/** A receipt printer to try things out with, which shows its paper here: `npm run printer [port]`. */
const port = Number(process.argv[2] ?? 9100)
const cut = `\n✂${' -'.repeat(15)}\n`

const printer = receiptPrinter((sheet) => {
  for (const { text, tall } of sheet) console.log(tall ? styleText('bold', text) : text)
  console.log(cut)
})
await printer.plugIn(port).catch(() => quit(new Refusal(`端口 ${port} 不能使用，可以换一个：npm run printer 9101`)))
console.log(`试用打印机已启动。请在另一个终端启动门店：PRINTERS=localhost:${port} npm start`)
console.log(cut)
