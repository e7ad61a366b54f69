import { computed, onScopeDispose, ref, shallowRef, type Ref } from 'vue'
import type { ApiReply, PagedList } from '#contract/reply.ts'
import { toastReply } from '../utils/toast.ts'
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

/** The server gives no more at once. */
const mostRows = 100

interface Options {
  pagesize?: number
  /** Whether the first page is asked for at once. */
  immediate?: boolean
}

/**
 * A list that loads page by page:
 * `const { scrollData, status, loadmore, resetScrollData } = paginationMixins((page) => reqX({ page, ...filter }))`.
 * A new filter calls `resetScrollData`: an answer to the old one that is still on its way is dropped.
 */
export function paginationMixins<Row, More = unknown>(
  fetch: (page: number, pagesize: number) => Promise<ApiReply<PagedList<Row> & More>>,
  { pagesize = 10, immediate = true }: Options = {},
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
  let question = 0

  function insertData(list: PagedList<Row>) {
    scrollData.value.push(...list.data)
    total.value = list.total
    page.value++
    status.value = list.lastPage ? 'noMore' : 'begin'
  }

  async function loadmore() {
    if (status.value === 'loading' || lastPage.value) return
    status.value = 'loading'
    const asked = ++question
    const reply = await fetch(page.value, pagesize)
    if (asked !== question) return
    if (reply.code === 0) {
      answer.value = reply.data
      return insertData(reply.data)
    }
    status.value = 'failed'
    failure.value = reply.data
    // Without rows the page itself says so.
    if (scrollData.value.length) toastReply(reply)
  }

  async function resetScrollData() {
    scrollData.value = []
    answer.value = undefined
    page.value = 1
    status.value = 'begin'
    await loadmore()
  }

  /** Takes a first page that is there already in place of all rows. */
  function begin(list: PagedList<Row>) {
    question++
    scrollData.value = []
    page.value = 1
    insertData(list)
  }

  /** Back from a page that changed something, the same rows stand there as they are now. */
  async function refresh() {
    const shown = (page.value - 1) * pagesize
    if (!shown || shown > mostRows || status.value === 'loading') return
    const asked = ++question
    const reply = await fetch(1, shown)
    if (asked !== question || reply.code !== 0) return
    answer.value = reply.data
    scrollData.value = reply.data.data
    total.value = reply.data.total
    status.value = reply.data.lastPage ? 'noMore' : 'begin'
  }

  onScopeDispose(() => question++)
  if (immediate) void loadmore()

  const rows = { state, data: scrollData, failure, reload: resetScrollData } satisfies Loading<Row[]>
  const changes = { loadmore, resetScrollData, insertData, begin, refresh }
  return { scrollData, answer, page, pagesize, total, lastPage, status, rows, ...changes }
}
