/*
 * Routes the calls on areas, tables and stalls to the modules that keep them. Any staff member may
 * list, but changes need the right to edit stores, and `allowIn` rather than `allow` guards both,
 * since these calls may name another store than the caller's own. Saving is wrapped in `saves`
 * with the matching finder.
 */
import type { places } from '#contract/places.ts'
import { allowIn, saves, type Handlers } from '../call.ts'
import { areasOf, deleteArea, findArea, saveArea } from '../shop/places/areas.ts'
import { deleteStation, findStation, saveStation, stationsOf } from '../shop/places/stations.ts'
import { deleteTable, findTable, saveTable, tablesByArea } from '../shop/places/tables.ts'
import { saved, sentence } from '../shop/said.ts'

export const placeCalls: Handlers<typeof places> = {
  'manager/area/index/': allowIn('staff', (_body, shop) => ({ data: areasOf(shop) })),
  'manager/area/handle/': saves(
    findArea,
    allowIn('edit stores', ({ id, name }, shop) => {
      saveArea(shop, id, name)
      return saved({ id })
    }),
  ),
  'manager/area/del/': allowIn('edit stores', ({ id }, shop) => {
    // The reply follows the deletion, so an area that still has tables throws here and never
    // reaches the empty success text.
    deleteArea(shop, id)
    return ''
  }),

  'manager/table/index/': allowIn('staff', (_body, shop) => tablesByArea(shop)),
  'manager/table/handle/': saves(
    findTable,
    allowIn('edit stores', (table, shop) => {
      saveTable(shop, table)
      return ''
    }),
  ),
  'manager/table/del/': allowIn('edit stores', ({ id }, shop) => {
    deleteTable(shop, id)
    return ''
  }),

  'manager/stalls/index/': allowIn('staff', (_body, shop) => stationsOf(shop)),
  'manager/stalls/handle/': saves(
    findStation,
    allowIn('edit stores', (station, shop) => {
      // Unlike areas and tables, a stall can report something back from saving, which is handed on
      // to `saved` so that the reply can mention it.
      const unchanged = saveStation(shop, station)
      return saved(station, unchanged)
    }),
  ),
  'manager/stalls/del/': allowIn('edit stores', ({ id }, shop) => sentence('删除成功', deleteStation(shop, id))),
}
