import { leading } from '#app/components/screens/screen-form/rows.ts'

/** How the shop buys from a supplier */
export const terms = { 结账方式: leading(), 采购方式: leading(), 采购负责人: leading(), 添加人: leading() }
