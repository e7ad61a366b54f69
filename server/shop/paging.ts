import type { PagedList } from '#contract/reply.ts'

export interface Paging {
  page: number
  pagesize: number
  nopage: boolean
}

/** One page of a long list: `rows` reads no more than it shows. Without pages, a list ends here. */
const most = 500

export function paged<Row>(
  { page, pagesize, nopage }: Paging,
  total: number,
  rows: (limit: number, offset: number) => Row[],
): PagedList<Row> {
  const size = nopage ? most : Math.min(Math.max(pagesize, 1), 100)
  const thisPage = nopage ? 1 : Math.max(page, 1)
  const pageCount = Math.ceil(total / size)
  return { data: rows(size, (thisPage - 1) * size), lastPage: thisPage >= pageCount, pageCount, thisPage, total }
}

/** The same of a list that is short enough to be read whole. */
export const pageOf = <Row>(rows: Row[], paging: Paging) =>
  paged(paging, rows.length, (limit, offset) => rows.slice(offset, offset + limit))
