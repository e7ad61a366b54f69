import type { Shop } from './shop/shop.ts'

/** A call; the phone sends the same number again when the reply was lost. Before a session there is no account. */
export interface Request {
  id: string
  path: string
  account?: number
}

/** What was answered to this request before, if it comes again: it then changes nothing more. */
export const firstAnswer = ({ id, path, account }: Request, { sql }: Shop) =>
  sql.get<{ reply: string }>`
    select reply from answers where account_id = ${account ?? null} and request_id = ${id} and path = ${path}`?.reply

/** Keeps the answer to a change. Answers to mere questions are not kept: asking twice does no harm. */
export function answerOnce({ id, path, account }: Request, { sql, now }: Shop, answer: () => string) {
  const changes = () => sql.get<{ total: number }>`select total_changes() as total`!.total
  const earlier = changes()
  const reply = answer()
  if (id && account && changes() > earlier) {
    sql.run`delete from answers where create_time < ${now() - 24 * 3600}`
    sql.run`insert into answers values (${account}, ${id}, ${path}, ${reply}, ${now()})`
  }
  return reply
}
