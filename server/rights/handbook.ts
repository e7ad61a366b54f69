import { desk, everyone, heads, type Area } from './area.ts'

/** The policies that everybody reads. */
export const handbook = {
  tiles: { 人事: [['制度', 'policy/policy', 'policy', everyone, desk]] },
  operations: [['编辑制度', 'buttons:/policy/edit', heads]],
  calls: { 'edit policies': ['buttons:/policy/edit'] },
} satisfies Area
