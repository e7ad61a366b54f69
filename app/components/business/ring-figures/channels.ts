import type { CanvasRingDrawer } from '#app/utils/ring.ts'

const online = '#96d911'
/** The ways that money comes in by, each in its colour on every ring. */
export const channelColours = {
  balance: '#f4664a',
  cash: '#faad14',
  wechat: online,
  alipay: online,
  saobei: online,
  other: '#6a7ffe',
} as const
type Channel = keyof typeof channelColours

export const sharesOf = (income: Partial<Record<Channel, number>>): Parameters<CanvasRingDrawer['drawShares']>[0] =>
  Object.entries(channelColours).map(([channel, color]) => ({ amount: income[channel as Channel] ?? 0, color }))
