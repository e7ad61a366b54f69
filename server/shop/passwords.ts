import { randomBytes, scrypt, timingSafeEqual, type BinaryLike } from 'node:crypto'
import { promisify } from 'node:util'
import { refuse } from './refusal.ts'
import type { CalledShop } from './shop.ts'

const derive = promisify<BinaryLike, BinaryLike, number, Buffer>(scrypt)

export async function hashPassword(password: string) {
  const salt = randomBytes(16)
  const key = await derive(password, salt, 32)
  return `${salt.toString('base64')}:${key.toString('base64')}`
}

/** For passwords that people choose: those that they are given are long enough. */
export function ensureLong(password: string, what = '登录密码') {
  if (password.length < 6) refuse(`${what}至少6位`)
}

const pause = 5 * 60

/**
 * One try at a secret that people type in. Whoever fails too often has to wait, and nobody else: failures count for the
 * phone that they come from, or strangers could lock people out of their own shop. A phone with a session is known by
 * whose it is, and tries apart from strangers: all of a store can reach us by one address, guests among them.
 */
export function tryPassword(
  { limits, address, colleague }: CalledShop,
  secret: string,
  password: string,
  hash: string,
) {
  const [phone, queue] = colleague ? [`account ${colleague}`, 'passwords of colleagues'] : [address, 'passwords']
  return limits.inTurn(queue, async () => {
    const [here, own] = [`passwords from ${phone}`, `${secret} from ${phone}`]
    if (!limits.allows(own, 5, pause) || !limits.allows(here, 30, pause)) refuse('密码多次错误，请5分钟后重试')
    const right = await passwordMatches(password, hash)
    if (right) limits.forget(own)
    else for (const name of [own, here]) limits.count(name)
    return right
  })
}

async function passwordMatches(password: string, hash: string) {
  const [salt = '', key = ''] = hash.split(':')
  const expected = Buffer.from(key, 'base64')
  const given = await derive(password, Buffer.from(salt, 'base64'), 32)
  return expected.length === given.length && timingSafeEqual(expected, given)
}
