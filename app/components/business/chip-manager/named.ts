import type { Changes } from '#contract/schema.ts'

/** What the chips stand for; one that is still to be added has the id 0. */
export interface Named {
  id: number
  name: string
}

/** A new one, or what was changed of one that is there */
export type Written<Item> = Item | (Changes<Item> & { id: number })
