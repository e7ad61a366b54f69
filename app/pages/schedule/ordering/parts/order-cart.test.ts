/*
 * Runs the cart of order A on a real store, with the draft request and the router mocked. Each
 * test starts from the same cart and draft, lowers quantities through change, and steers when and
 * how the mock answers, because withdrawals take their turns in the store's queue.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import type { Dish } from '#contract/kitchen.ts'
import type { Order } from '#contract/orders.ts'
import { reqOrderDraft } from '#app/api/orders.ts'
import { useStore } from '#app/store/index.ts'
import { keepNotes, withNotes } from '#app/utils/cart-lines.ts'
import { useOrderCart } from './order-cart.ts'

vi.mock('#app/api/orders.ts', () => ({ reqOrderDraft: vi.fn() }))
vi.mock('#app/router/stack.ts')

const dish = (id: number) => ({ id, name: `${id}`, price: 10, vip_price: 10, by_weight: 0, minimum: 1 }) as Dish
const [noodles, egg, beer] = [dish(1), dish(2), dish(3)]

/** Two bowls of noodles and an egg wait for their payment. */
function ordered() {
  setActivePinia(createPinia())
  vi.mocked(reqOrderDraft).mockReset()
  const store = useStore()
  store.cleanOrderCart('A')
  const cart = useOrderCart({ order_sn: 'A', room_id: '7' }, ref([noodles, egg, beer]))
  store.setOrderCart({ key: 'A', data: { 1: { ...noodles, list_num: 2 }, 2: { ...egg, list_num: 1 } } })
  const name = store.nameCart('A')
  // The draft has the same quantities as the cart, so nothing is withdrawn until a tap brings a
  // dish below them.
  store.setDrafted('A', { 1: 2, 2: 1 })
  return { ...cart, store, name }
}

test('what guests drop before they pay leaves the order tap by tap, and nothing else changes there', async () => {
  const { change, store } = ordered()
  keepNotes(
    'A',
    withNotes('A', [{ ...noodles, list_num: 2 }]).map((line) => ({ ...line, remark: '少辣' })),
  )

  const answers: (() => void)[] = []
  vi.mocked(reqOrderDraft).mockImplementation(
    () => new Promise((resolve) => answers.push(() => resolve({ code: 0, data: '' }))),
  )
  const asked = () =>
    vi.mocked(reqOrderDraft).mock.calls.map(([{ dishes }]) => dishes.map(({ id, num, remark }) => [id, num, remark]))
  // A beer that was not ordered yet is nobody's business.
  change(beer, 1)
  // These taps follow each other without a pause, so one request covers them: a turn sends nothing
  // unless it is the last.
  change(egg, 0)
  change(noodles, 1)
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  // Dropped while the first request is still open, the last bowl needs a second one, with no
  // dishes.
  change(noodles, 0)
  // An answer can let the next turn begin and add to answers, so the loop waits for a timer before
  // it looks again.
  while (answers.length) {
    answers.shift()!()
    await new Promise((resolve) => setTimeout(resolve))
  }
  expect(asked()).toEqual([[[1, 1, ['少辣']]], []])
  expect([store.drafted('A'), Object.keys(store.getCartmaps('A')!)]).toEqual([{}, ['3']])
})

const noAnswer = { code: 1, data: '请求错误，请稍后重试', unanswered: true } as const

test('where the answer to that is lost, the cart keeps what still waits', async () => {
  const { change, dropPlaced, cart, name } = ordered()
  vi.mocked(reqOrderDraft).mockResolvedValue(noAnswer)
  change(noodles, 1)
  await vi.waitFor(() => expect(reqOrderDraft).toHaveBeenCalledOnce())
  const waits = (dish_id: number) => ({ dish_id, dishes_number: 1, cart: name, draft: 1 })
  // Noodles were drafted as 2 and 1 still waits, so gone is 2 - 1 = 1. Taking that from the cart's
  // 1 would leave 0, but stays is max(1 - 1, min(1, 1)) = 1, since the tap has lowered the cart
  // already.
  dropPlaced({ dishes: [waits(1), waits(2)], product: [], payment_scheme: 1 } as unknown as Order, name)
  await new Promise((resolve) => setTimeout(resolve))
  expect(Object.values(cart.value).map(({ id, list_num }) => [id, list_num])).toEqual([
    [1, 1],
    [2, 1],
  ])
  expect(reqOrderDraft).toHaveBeenCalledOnce()
})

test('on a network that gives no answer, whoever orders waits for one of the dropped dishes, and not for each', async () => {
  const { change, store } = ordered()
  let giveUp = () => {}
  vi.mocked(reqOrderDraft)
    .mockResolvedValue(noAnswer)
    .mockImplementationOnce(() => new Promise((resolve) => (giveUp = () => resolve(noAnswer))))
  change(egg, 0)
  await vi.waitFor(() => expect(reqOrderDraft).toHaveBeenCalledOnce())
  // Both turns queue behind the open request and the order queues after them, so neither is the
  // last when it comes up, and neither sends.
  change(noodles, 1)
  change(noodles, 0)
  const order = store.inTurn('A', async () => 'ordered')
  giveUp()
  expect(await order).toBe('ordered')
  expect(reqOrderDraft).toHaveBeenCalledOnce()
})
