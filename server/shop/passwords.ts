import { randomBytes, scrypt, timingSafeEqual, type BinaryLike } from 'node:crypto'
import { promisify } from 'node:util'
import { refuse } from './refusal.ts'
import type { Shop } from './shop.ts'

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

/** One try at a secret that people type in; whoever fails too often has to wait. */
export const tryPassword = ({ attempts }: Shop, secret: string, password: string, hash: string) =>
  attempts.inTurn(secret, async () => {
    if (!attempts.left(secret)) refuse('密码错误次数过多，请5分钟后再试')
    const right = await passwordMatches(password, hash)
    if (right) attempts.succeeded(secret)
    else attempts.failed(secret)
    return right
  })

async function passwordMatches(password: string, hash: string) {
  const [salt = '', key = ''] = hash.split(':')
  const expected = Buffer.from(key, 'base64')
  const given = await derive(password, Buffer.from(salt, 'base64'), 32)
  return expected.length === given.length && timingSafeEqual(expected, given)
}
