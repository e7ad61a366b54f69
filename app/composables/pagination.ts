import { computed, ref, shallowRef, type Ref } from 'vue'
import type { ApiReply, Failure, PagedList } from '#contract/reply.ts'
import { keepPlace } from '../bridge/reading.ts'
import { toastReply } from '../utils/toast.ts'
import { useAsking, type Asking } from './asking.ts'
import type { Loading } from './record.ts'

/** What the foot of the list says; after "failed" a tap tries again. */
export type ListStatus = 'begin' | 'loading' | 'noMore' | 'failed'

/** For calls that give all rows at once: they are the one page of a list. */
export const asOnePage = <Row>(reply: ApiReply<Row[]>): ApiReply<PagedList<Row>> =>
  reply.code === 0
    ? {
        code: 0,
        data: { data: reply.data, total: reply.data.length, thisPage: 1, pageCount: 1, lastPage: true },
      }
    : reply

/** Which rows are asked for; they belong into the body of every call. */
export interface Paging {
  page: number
  /** Left out where it is the usual one */
  pagesize?: number
}

const usualRows = 10
/** In one request: a hundred dishes with their sales would hold up everybody's phone for too long. */
const mostRows = 50

interface Options extends Pick<Asking, 'panel'> {
  pagesize?: number
  /** Whether the first page is asked for at once. */
  immediate?: boolean
}

/**
 * A list that loads page by page:
 * `const { scrollData, status, loadmore, resetScrollData } = paginationMixins((paging) => reqX({ ...paging, ...filter }))`.
 * A new filter calls `resetScrollData`: an answer to the old one that is still on its way is dropped. Whenever the page
 * is seen again, the same rows are asked for anew and stay on the screen meanwhile.
 */
export function paginationMixins<Row extends { id: number | string }, More = unknown>(
  fetch: (paging: Paging) => Promise<ApiReply<PagedList<Row> & More>>,
  { pagesize = usualRows, immediate = true, panel }: Options = {},
) {
  const scrollData = ref([]) as Ref<Row[]>
  /** The page to ask for next. */
  const page = ref(1)
  /** How many rows there are over all pages. */
  const total = ref(0)
  const status = ref<ListStatus>('begin')
  /** The whole last answer, for what it tells beside its rows. It goes with them. */
  const answer = shallowRef<PagedList<Row> & More>()
  const lastPage = computed(() => status.value === 'noMore')
  const failure = ref('')
  /** For `<loaded-view>`: rows that are there stay, whatever becomes of the next page. */
  const state = computed(() => {
    if (scrollData.value.length) return 'there'
    return status.value === 'failed' ? 'failed' : lastPage.value ? 'empty' : 'loading'
  })
  const { newQuestion, isOpen, isSeen } = useAsking({ panel }, { ask: askAgain })
  /** Rows that are known are being asked for anew. */
  let refreshing = false
  /** A new list is wanted as soon as it can be seen. */
  let isDue = !isOpen()

  const ask = (page: number, rows: number) => fetch({ page, pagesize: rows === usualRows ? undefined : rows })

  /** New records push old ones down, into the next page: each stands in the list once, as it was told last. */
  function show(rows: Row[], list: PagedList<Row>) {
    scrollData.value = [...new Map(rows.map((row) => [row.id, row])).values()]
    total.value = list.total
    status.value = list.lastPage ? 'noMore' : 'begin'
  }

  function insertData(list: PagedList<Row>) {
    page.value++
    show([...scrollData.value, ...list.data], list)
  }

  function fail(reply: Failure) {
    if (status.value === 'loading') status.value = 'failed'
    failure.value = reply.data
    // Without rows the page itself says so.
    if (scrollData.value.length) toastReply(reply)
  }

  async function loadmore() {
    if (status.value === 'loading' || lastPage.value) return
    status.value = 'loading'
    // The next page comes along with those that are on their way.
    if (refreshing) return refresh()
    const isLatest = newQuestion()
    const reply = await ask(page.value, pagesize)
    if (!isLatest()) return
    if (reply.code !== 0) return fail(reply)
    const hasGap = reply.data.total < total.value
    answer.value = reply.data
    insertData(reply.data)
    // At the end one may still be missing that has moved to a page which was there already.
    if (hasGap || (lastPage.value && scrollData.value.length < total.value)) await refresh()
  }

  async function resetScrollData() {
    newQuestion()
    scrollData.value = []
    answer.value = undefined
    total.value = 0
    page.value = 1
    status.value = 'begin'
    refreshing = false
    isDue = !isSeen()
    if (!isDue) await loadmore()
  }

  /** Takes a first page that is there already in place of all rows. */
  function begin(list: PagedList<Row>) {
    newQuestion()
    refreshing = false
    scrollData.value = []
    page.value = 1
    insertData(list)
  }

  /** The same rows as they are now, in as few requests as that takes. */
  async function refresh() {
    const pages = page.value - 1 + Number(status.value === 'loading')
    if (!pages) return
    const requests = Math.ceil(pages / Math.max(Math.floor(mostRows / pagesize), 1))
    const pagesEach = Math.ceil(pages / requests)
    const isLatest = newQuestion()
    refreshing = true
    const rows: Row[] = []
    for (let request = 1; request <= requests; request++) {
      const reply = await ask(request, pagesEach * pagesize)
      if (!isLatest()) return
      if (reply.code !== 0) {
        refreshing = false
        return fail(reply)
      }
      answer.value = reply.data
      rows.push(...reply.data.data)
      if (reply.data.lastPage) break
    }
    refreshing = false
    page.value = requests * pagesEach + 1
    keepPlace(() => show(rows, answer.value!))
  }

  function askAgain() {
    if (isDue || (status.value === 'failed' && !scrollData.value.length)) void loadmore()
    else void refresh()
    isDue = false
  }
  if (immediate && isOpen()) void loadmore()

  const rows = { state, data: scrollData, failure, reload: resetScrollData } satisfies Loading<Row[]>
  const changes = { loadmore, resetScrollData, insertData, begin, refresh }
  return { scrollData, answer, page, pagesize, total, lastPage, status, rows, ...changes }
}
