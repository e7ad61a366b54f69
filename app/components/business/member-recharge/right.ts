import { useStore } from '#app/store/index.ts'

/** Whoever may not recharge members isn't led there. */
export const mayRecharge = () => Boolean(useStore().userInfo.access?.['/pages/indexTop/indexTop'])
