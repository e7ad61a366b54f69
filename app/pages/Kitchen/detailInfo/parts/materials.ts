/** What goes into a dish: the same five columns for the main ingredients and for the others. */
export const materialKinds = ['主料', '辅料'] as const
export type MaterialKind = (typeof materialKinds)[number]

export const blankMaterial = { name_value: '', ke_value: '', lh_value: '', cost_value: '', cook_value: '' }
export type Material = typeof blankMaterial

export const columnsOf = (kind: MaterialKind): Record<keyof Material, string> => ({
  name_value: `${kind}名称`,
  ke_value: '克单价',
  lh_value: '量化标准/g',
  cost_value: `${kind}成本`,
  cook_value: '切配标准',
})
