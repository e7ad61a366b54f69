/** Positions that a shop begins with, and the level of each. The owner renames and adds them in the app. */
export const positionLevels = { 服务员: 0, 收银员: 0, 前厅经理: 1, 厨师: 0, 厨师长: 1, 财务: 1, 店长: 2, 老板: 3 }
export type Position = keyof typeof positionLevels

// Who is given what at first. “老板” is whoever stands at the owner's level, whatever the shop calls them.
export const owner: Position[] = ['老板']
export const heads: Position[] = ['店长', ...owner]
export const books: Position[] = ['财务', ...heads]
export const hallHeads: Position[] = ['前厅经理', ...heads]
export const till: Position[] = ['收银员', '财务', ...hallHeads]
export const hall: Position[] = ['服务员', '收银员', ...hallHeads]
export const chefs: Position[] = ['厨师长', ...heads]
export const managers: Position[] = ['前厅经理', '厨师长', ...books]
export const staff: Position[] = ['服务员', '收银员', '厨师', '前厅经理', '厨师长', '财务']
export const everyone: Position[] = [...staff, ...heads]

interface Options {
  /** Stands in the workbench's own card too. */
  dashboard?: 1
  /** 1 opens the page, 2 switches to the tab page, 3 opens the personal performance page */
  is_direct?: 1 | 2 | 3
}
export const desk: Options = { dashboard: 1 }

type Group = '营业' | '人事' | '财务' | '营销' | '菜品'

/** Without anybody named, it is there for the owner to give. */
export type Tile = [name: string, route: string, icon: string, who?: Position[], options?: Options]

/** What an area brings for the owner to grant, and which of its calls that opens. */
export interface Area {
  /** By the workbench's tab that lists them */
  tiles?: Partial<Record<Group, Tile[]>>
  /** Screens with figures that are nobody's. Nobody has them from the start, and their names say what they are. */
  samples?: Partial<Record<Group, [name: string, route: string, icon: string][]>>
  /** The bottom tabs, from left to right; two of one label are told apart by whom they are for */
  tabs?: [label: string, route: string, icon: string, who: Position[], version?: string][]
  /** What pages ask about before they show a button */
  operations?: [name: string, router: string, who: Position[]][]
  /** What `allow('front hall', …)` asks for: one of these entries is enough */
  calls?: Record<string, string[]>
}
