import { Hono, type Context } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { html } from 'hono/html'
import { yuanText } from './shop/money.ts'
import { learn } from './shop/payments/collecting.ts'
import { findPayment } from './shop/payments/payments.ts'
import { decide } from './shop/payments/provider.ts'
import type { Shop } from './shop/shop.ts'

const results = ['', '付款成功', '付款未完成']

/** What the demo shop's customers see when they scan a shown code: the shop, the sum, and the choice to pay. */
export function payPage(shop: Shop) {
  const app = new Hono()
  // Anybody may open it, and send anything: what no payment is for is not even read.
  app.use('/:pay_no', async (c, next) =>
    findPayment(shop, c.req.param('pay_no')) ? next() : c.html(page('付款码无效'), 404),
  )
  const tooLong = (c: Context) => c.html(page('内容太多，请重新扫码'), 413)
  app.use('/:pay_no', bodyLimit({ maxSize: 16 * 1024, onError: tooLong }))

  app.get('/:pay_no', async (c) => {
    const payment = await learn(shop, c.req.param('pay_no'))
    const { store_name } = shop.sql.get<{ store_name: string }>`
      select store_name from stores where id = ${payment.store_id}`!
    const choice = html`<form method="post">
      <button name="pays" value="1">确认付款</button>
      <button name="pays" value="0" class="plain">取消</button>
    </form>`
    return c.html(
      page(
        store_name,
        html`<p class="sum">${yuanText(payment.amount)}</p>
          ${payment.status ? html`<p>${results[payment.status]}</p>` : choice}`,
      ),
    )
  })

  app.post('/:pay_no', async (c) => {
    const pay_no = c.req.param('pay_no')
    // A form that can't be read decides nothing.
    const { pays } = await c.req.parseBody().catch(() => ({ pays: '' }))
    if (pays === '1' || pays === '0') decide(shop, pay_no, pays === '1')
    await learn(shop, pay_no)
    return c.redirect(`/pay/${pay_no}`, 303)
  })
  return app
}

const page = (title: string, content: unknown = '') =>
  html`<!doctype html>
    <html lang="zh-CN">
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width" />
      <title>${title}</title>
      <style>
        body {
          max-width: 360px;
          margin: 20vh auto 0;
          padding: 0 24px;
          text-align: center;
          font:
            16px/1.6 system-ui,
            sans-serif;
        }
        .sum {
          margin: 24px 0 48px;
          font-size: 44px;
          font-weight: 600;
        }
        button {
          width: 100%;
          margin-bottom: 12px;
          padding: 12px;
          border: 0;
          border-radius: 24px;
          background: #6a7ffe;
          color: #fff;
          font-size: 17px;
        }
        .plain {
          background: #f0f1f5;
          color: #333;
        }
      </style>
      <h1 style="font-size: 18px">${title}</h1>
      ${content}
    </html>`
