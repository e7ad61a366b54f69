import { tmpdir } from 'node:os'
import { expect, test, vi } from 'vitest'
import { calls, type Path } from '#contract/index.ts'
import { shopServer } from './app.ts'
import { hashPassword } from './shop/passwords.ts'
import { sign, testShop } from './testing.ts'

test('a call counts only when it is signed for its path, by a session that lives', async () => {
  const { shop, post, phone } = testShop()
  const { session, ask } = phone('fuwuyuan')
  const ended = { code: -1, data: '登录已过期，请重新登录' }
  const call = async (authorization: string, path = 'user/getuser/') =>
    (await post(path, {}, { Authorization: authorization })).reply

  const signature = sign('user/getuser/', session)
  expect(await call(signature)).toMatchObject({ code: 0, data: { name: '王小芳', store_id: 1 } })
  expect(await call(sign('/user/getuser', session), '/user/getuser/')).toMatchObject({ code: 0 })
  const [header, , mac] = signature.split('.')
  const forged = Buffer.from(JSON.stringify({ method: 'user/getuser/', token: phone('laoban').session.token }))
  for (const bad of [
    '',
    'x.y.z',
    sign('login/logout/', session),
    sign('user/getuser/', { ...session, secret: 'other' }),
    sign('user/getuser/', { ...session, token: 'unknown' }),
    `${header}.${forged.toString('base64url')}.${mac}`,
  ])
    expect(await call(bad), bad).toEqual(ended)

  shop.sql.run`update accounts set locked = 1 where username = 'fuwuyuan'`
  expect(await ask('user/getuser/', {})).toEqual(ended)
})

test('login, entering a store, and every way in which a session ends', async () => {
  const { shop, post } = testShop()
  shop.sql.run`update accounts set password = ${await hashPassword('secret1')}`
  const login = async (phone: string, password = 'secret1', address = '10.0.0.2') =>
    (await post('login/login/', { phone, password }, { 'X-Forwarded-For': address })).reply as {
      code: number
      data: { token: string; store: object[] }
    }
  const enter = async (phone: string, store_id = 1) =>
    (await post('login/enter/', { token: (await login(phone)).data.token, store_id })).reply as {
      code: number
      data: { token: string; secret: string }
    }
  const ask = async (path: string, body: object, session: { token: string; secret: string }) =>
    (await post(path, body, { Authorization: sign(path, session) })).reply.code

  expect((await login('laoban')).data.store).toHaveLength(2)
  expect((await login('1003')).data.store).toHaveLength(1)
  expect(await enter('jingli', 2)).toMatchObject({ code: 1 })

  const { data: first } = await enter('jingli')
  const { data: second } = await enter('jingli')
  const { data: third } = await enter('jingli')
  expect(await ask('login/logout/', {}, first)).toBe(0)
  expect(await ask('user/getuser/', {}, first)).toBe(-1)
  const change = { password: 'secret1', npassword: 'secret2', cpassword: 'secret2' }
  expect(await ask('user/password/', { ...change, password: 'wrong' }, second)).toBe(1)
  expect(await ask('user/password/', change, second)).toBe(0)
  // Whoever asked can still hear the answer.
  expect([await ask('user/getuser/', {}, second), await ask('user/getuser/', {}, third)]).toEqual([0, -1])

  // Sent all at once, guesses count like any others.
  const guesses = [...Array<string>(5).fill('guess'), 'secret1'].map((password) => login('laoban', password))
  expect((await Promise.all(guesses)).at(-1)).toEqual({ code: 1, data: '密码多次错误，请5分钟后重试' })
  expect(await login('jingli', 'secret2')).toMatchObject({ code: 0 })
  // They shut out nobody but the phone that they come from, whomever it says it is.
  expect(await login('laoban', 'secret1', '10.0.0.3')).toMatchObject({ code: 0 })
  await Promise.all(Array.from({ length: 1500 }, (_, number) => login(`nobody${number}`, 'guess', '10.0.0.4')))
  expect(await login('jingli', 'secret2', '10.0.0.4')).toMatchObject({ code: 1 })
  expect(await login('jingli', 'secret2')).toMatchObject({ code: 0 })
})

test('who tries passwords shuts out neither colleagues at the same address nor other strangers', async () => {
  const { shop, phone } = testShop()
  shop.sql.run`update accounts set password = ${await hashPassword('secret1')}`
  const server = shopServer(shop, { app: '', pictures: '' })
  async function login(phone: string, password: string, headers: Record<string, string>, connection?: object) {
    const init = { method: 'POST', headers, body: JSON.stringify({ phone, password }) }
    const response = await server.request('/api/login/login/', init, { incoming: connection && { socket: connection } })
    return ((await response.json()) as { code: number }).code
  }
  const guess = (headers: (number: number) => Record<string, string>, connection?: object) =>
    Promise.all(
      Array.from({ length: 90 }, (_, number) => login(`nobody${number}`, 'guess', headers(number), connection)),
    )
  const shared = { 'X-Forwarded-For': '10.0.0.2' }
  const { session, call } = phone('fuwuyuan')
  const signed = { ...shared, Authorization: sign('login/login/', session) }

  await guess(() => shared)
  expect(await login('fuwuyuan', 'secret1', shared)).toBe(1)
  expect(await login('fuwuyuan', 'secret1', signed)).toBe(0)
  await call('login/logout/', {})
  expect(await login('fuwuyuan', 'secret1', signed)).toBe(1)

  // Who breaks off at once can name any address.
  const named = (number: number) => ({ 'X-Forwarded-For': `10.1.0.${number}` })
  await guess(named, {})
  expect(await login('fuwuyuan', 'secret1', named(91), {})).toBe(1)
  expect(await login('fuwuyuan', 'secret1', named(91), { remoteAddress: '127.0.0.1' })).toBe(0)
})

test('who guesses at one account from many phones shuts nobody out, and is told of', async () => {
  const { shop, post } = testShop()
  shop.sql.run`update accounts set password = ${await hashPassword('secret1')}`
  const logged = vi.spyOn(console, 'log').mockReturnValue()
  const login = async (password: string, address: string) =>
    (await post('login/login/', { phone: 'laoban', password }, { 'X-Forwarded-For': address })).reply.code
  for (let number = 0; number < 100; number++) await login('guess', `10.0.0.${number % 25}`)
  expect(logged.mock.calls).toEqual([
    [expect.stringMatching(/^账号 1\d{10} .*100次密码错误.*10\.0\.0\.0、10\.0\.0\.1、/)],
  ])
  logged.mockRestore()
  expect(await login('secret1', '10.0.0.30')).toBe(0)
})

test('a change that is sent again is answered as before, and one that was altered is refused', async () => {
  const { shop, phone } = testShop()
  const { ask } = phone('fuwuyuan')
  const [first, second] = shop.sql.all<{ id: number }>`select id from tables where order_id is null and locked = 0`
  const open = (id: number) => ask('table/open/', { id, number: 4 }, 'the same number')
  const answer = await open(first!.id)
  expect(answer).toMatchObject({ code: 0 })
  expect(await Promise.all([open(first!.id), open(first!.id)])).toEqual([answer, answer])
  expect(await open(second!.id)).toMatchObject({ code: 1 })

  // Another store has heard of none.
  for (const store of [1, 2]) {
    const { ask, call } = phone('laoban', store)
    const add = () => ask('manager/area/handle/', { name: '露台' }, 'one number')
    expect(await add()).toEqual(await add())
    expect((await call('manager/area/index/', {})).data.filter(({ name }) => name === '露台')).toHaveLength(1)
  }
})

test('whatever a phone sends, the answer is a sentence and nothing changes', async () => {
  const { shop, post, phone } = testShop()
  const junk = [null, true, -1, 1e300, '', ' ', "'; drop table orders; --", [], {}, [[]], { id: {} }, '9'.repeat(500)]
  const random = (): unknown => junk[Math.floor(Math.random() * junk.length)]
  const fields = (path: Path) => Object.keys((calls[path].body as unknown as { shape: object }).shape)
  const { transaction } = shop
  let committed = 0
  shop.transaction = (work) => {
    const result = transaction(work)
    committed++
    return result
  }

  for (const path of Object.keys(calls) as Path[])
    for (let round = 0; round < 30; round++) {
      const body = Object.fromEntries(fields(path).map((name) => [name, random()]))
      const sent = round % 3 ? body : random()
      // A session of its own for each: some calls end theirs.
      const { session } = phone('laoban')
      committed = 0
      const { status, reply } = await post(path, sent, { Authorization: sign(path, session) })
      expect(status, `${path} ${JSON.stringify(sent)}`).toBe(200)
      expect(reply.code, `${path} ${JSON.stringify(sent)}`).not.toBe(-1)
      if (reply.code === 1) {
        expect(reply.data).toMatch(/[\u4e00-\u9fff]/)
        // What was typed may be quoted.
        expect(reply.data.replace(/“.*”/s, '')).not.toMatch(/[a-z]{2}/i)
        expect(committed, `${path} ${JSON.stringify(sent)}`).toBe(0)
      }
    }
  // What nobody has signed is short.
  const { session } = phone('laoban')
  const ask = async (path: string, length: number) =>
    (await post(path, { more: 'x'.repeat(length) }, { Authorization: sign(path, session) })).reply
  const tooLong = { code: 1, data: '内容太多，请删减后提交' }
  expect([await ask('login/enter/', 17_000), await ask('user/getuser/', 2_000_000)]).toEqual([tooLong, tooLong])
  expect((await post('user/getuser/', { more: 'x'.repeat(17_000) })).reply).toEqual(tooLong)
  expect(await ask('user/getuser/', 1_000_000)).toMatchObject({ code: 0 })
})

test('a full disk is told as such, and what needs no room is still answered', async () => {
  const { shop, phone } = testShop()
  const { ask } = phone('laoban')
  const { page_count } = shop.sql.get<{ page_count: number }>`pragma page_count`!
  shop.sql.get([`pragma max_page_count = ${page_count}`] as never)
  const logged = vi.spyOn(console, 'error').mockReturnValue()
  const write = () => ask('manager/rulescategory/handle/', { name: '制度', cover: '口'.repeat(2000) })
  await expect.poll(write, { interval: 0 }).toEqual({ code: 1, data: '服务器磁盘已满，请联系店长' })
  expect(logged).toHaveBeenCalledOnce()
  expect(await ask('user/getuser/', {})).toMatchObject({ code: 0 })
  logged.mockRestore()
})

test('whoever breaks off while they send leaves nothing in the log', async () => {
  const server = shopServer(testShop().shop, { app: '', pictures: tmpdir() })
  const logged = vi.spyOn(console, 'error')
  const broken = Object.assign(new Error('aborted'), { code: 'ECONNRESET' })
  for (const path of ['/api/login/login/', '/api/upload/image/']) {
    const body = new ReadableStream({ pull: (stream) => stream.error(broken) })
    const headers = { 'Content-Type': 'application/x-www-form-urlencoded' }
    await server.request(path, { method: 'POST', headers, body, duplex: 'half' } as RequestInit)
  }
  expect(logged).not.toHaveBeenCalled()
  logged.mockRestore()
})
