import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { read, write } from '../bridge/storage.ts'
import { watchSessionEnd } from '../session.ts'
import { restart } from '../router/stack.ts'
import { useStore } from '../store/index.ts'
import { post } from './post.ts'

vi.mock('../router/stack.ts')

const server = vi.fn<typeof fetch>()
const answer = (reply: unknown) => () => Promise.resolve(new Response(JSON.stringify(reply)))
const silence = () => Promise.reject(new TypeError('network'))
const sentId = (call: number) => new Headers(server.mock.calls[call]![1]!.headers).get('Request-Id')

beforeEach(() => {
  setActivePinia(createPinia())
  server.mockReset()
  vi.stubGlobal('fetch', server)
})

test('a call whose reply was lost goes again under the same number, until it is answered', async () => {
  const order = { order_sn: '1', dishes: [] }
  server.mockImplementation(silence)
  expect(await post('order/order/', order)).toEqual({ code: 1, data: '请求错误，请稍后重试' })
  server.mockImplementation(answer({ code: 0, data: 'ok' }))
  await post('order/order/', order)
  await post('order/order/', order)
  await post('order/order/', { order_sn: '2', dishes: [] })

  const [first, second, third, fourth, fifth] = [0, 1, 2, 3, 4].map(sentId)
  expect([second, third]).toEqual([first, first])
  expect(new Set([third, fourth, fifth]).size).toBe(3)
})

test('the end of a session is dealt with once, and never ends the session that came after it', async () => {
  vi.useFakeTimers()
  watchSessionEnd()
  const store = useStore()
  const begin = (token: string) => {
    write('token', token)
    store.setUserInfo({ token })
  }
  const ended = answer({ code: -1, data: '' })

  begin('old')
  let arrive = () => {}
  server.mockImplementation(() => new Promise<void>((resolve) => (arrive = resolve)).then(ended))
  const late = post('table/')
  begin('new')
  arrive()
  await late
  await vi.advanceTimersByTimeAsync(2000)
  expect(store.userInfo.token).toBe('new')

  server.mockImplementation(ended)
  await Promise.all([post('table/'), post('order/')])
  await vi.advanceTimersByTimeAsync(2000)
  expect([read('token'), store.userInfo.token]).toEqual([undefined, undefined])
  expect(restart).toHaveBeenCalledTimes(1)
  vi.useRealTimers()
})
