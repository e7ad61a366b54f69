import { refuse } from './shop/refusal.ts'
import type { Shop } from './shop/shop.ts'

/** A call; the phone sends the same number again when the reply was lost. Before a session there is no account. */
export interface Request {
  id: string
  /** Digest of what was sent. */
  body: string
  path: string
  account?: number
}

export interface Answer {
  reply: string
  /** Something is no longer as it was: what phones have asked for before is not to be sent again unseen. */
  changed: boolean
}

/** What was answered to this request before, if it comes again: it then changes nothing more. */
export function firstAnswer({ sql }: Shop, { id, path, account, body }: Request): Answer | undefined {
  const answer = sql.get<{ reply: string; body: string }>`
    select reply, body from answers where account_id = ${account ?? null} and request_id = ${id} and path = ${path}`
  if (answer && answer.body !== body) refuse('上次已提交成功，刚改的没有保存')
  return answer && { reply: answer.reply, changed: true }
}

/** Keeps the answer to a change. Answers to mere questions are not kept: asking twice does no harm. */
export function answerOnce({ sql, now }: Shop, { id, path, account, body }: Request, answer: () => string): Answer {
  const changes = () => sql.get<{ total: number }>`select total_changes() as total`!.total
  const earlier = changes()
  const reply = answer()
  const changed = changes() > earlier
  if (id && account && changed) {
    sql.run`delete from answers where create_time < ${now() - 24 * 3600}`
    sql.run`
      insert into answers (account_id, request_id, path, body, reply, create_time)
      values (${account}, ${id}, ${path}, ${body}, ${reply}, ${now()})`
  }
  return { reply, changed }
}
