import type { Shop } from './shop.ts'

/** Whether this is the demo: only there is it enough to pretend that money moves and messages arrive. */
export const isDemo = ({ sql }: Shop) => Boolean(sql.get`select 1 from beginning where demo = 1`)
