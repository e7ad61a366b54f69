import { shallowRef } from 'vue'
import { shelf } from '#contract/codes.ts'
import type { ShelfChange } from '#contract/dishes.ts'
import type { ApiReply, PagedList } from '#contract/reply.ts'
import { reqDishesDetails } from '#app/api/dishes.ts'
import { reqProductDetail } from '#app/api/products.ts'
import { paginationMixins, type Paging } from '#app/composables/pagination.ts'
import { adapt, useRecord } from '#app/composables/record.ts'
import { datetime2 } from '#app/utils/date.ts'
import type { RecordFilter } from './record-filter.vue'

/** The item that a record is about, as its head shows it. */
export const useDishHead = (id: string) => useRecord(() => reqDishesDetails({ id }))
export const useProductHead = (id: string | number) =>
  useRecord(() =>
    adapt(reqProductDetail({ id }), ({ name, pic, price, spec }) => ({ name, photo: pic, price, unit: spec })),
  )

/** A record that can be narrowed down: a new filter begins it anew. */
export function useRecords<Row extends { id: number | string }>(
  ask: (paging: Paging, filter: RecordFilter) => Promise<ApiReply<PagedList<Row>>>,
) {
  const filter = shallowRef<RecordFilter>({})
  const records = paginationMixins((paging) => ask(paging, filter.value))
  const narrow = (by: RecordFilter) => {
    filter.value = by
    return records.resetScrollData()
  }
  return { records, narrow }
}

/** How the log of the shelf is told. */
export const shelfColumns = {
  title: '操作记录',
  columns: '2fr 6fr 3fr',
  heads: ['操作', '日期', '操作人'] as [string, string, string],
  cells: ({ status, create_time, employee_name }: ShelfChange): [string, string?][] => [
    [status === shelf.off ? '下架' : '上架'],
    [datetime2(create_time)],
    [employee_name || '无'],
  ],
  note: ({ remark }: ShelfChange) => `原因： ${remark}`,
}
