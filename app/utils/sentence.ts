/** Half a sentence each, as far as there is one: `sentence('支付成功', order.unheard)`. */
export const sentence = (...parts: (string | number | false | undefined)[]) => parts.filter(Boolean).join('，')
