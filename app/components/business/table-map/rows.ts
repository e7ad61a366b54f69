import type { Area, Table } from '#contract/tables.ts'
import type { Look } from './table-look.ts'

const inARow = 4

/** A line of the map: the heading of a dining area, up to four of its tables, or a word in their place. */
export interface MapRow {
  id: string
  heading?: string
  cells?: { table: Table; look: Look }[]
  note?: string
}

export const anchorOf = (area: string) => `area${area}_`

/** The tables under their dining areas, in the order of these. An area that nobody listed follows at the end. */
export function mapRows(
  areas: Pick<Area, 'id' | 'name'>[],
  tables: Table[],
  lookOf: (table: Table) => Look | undefined,
): MapRow[] {
  if (!tables.length) return []
  const groups = new Map<string, Table[]>(areas.map(({ name }) => [name, []]))
  for (const table of tables) {
    if (!groups.has(table.area_name)) groups.set(table.area_name, [])
    groups.get(table.area_name)!.push(table)
  }
  return [...groups].flatMap(([area, all]) => {
    const id = anchorOf(area)
    const cells = all.flatMap((table) => {
      const look = lookOf(table)
      return look ? [{ table, look }] : []
    })
    const rows: MapRow[] = [{ id, heading: area }]
    for (let first = 0; first < cells.length; first += inARow)
      rows.push({ id: `${id}${first}`, cells: cells.slice(first, first + inARow) })
    if (!cells.length) rows.push({ id: `${id}-`, note: all.length ? '' : '暂无' })
    return rows
  })
}
