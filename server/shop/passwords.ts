import { randomBytes, scrypt, timingSafeEqual, type BinaryLike } from 'node:crypto'
import { promisify } from 'node:util'

const derive = promisify<BinaryLike, BinaryLike, number, Buffer>(scrypt)

export async function hashPassword(password: string) {
  const salt = randomBytes(16)
  const key = await derive(password, salt, 32)
  return `${salt.toString('base64')}:${key.toString('base64')}`
}

export async function passwordMatches(password: string, hash: string) {
  const [salt = '', key = ''] = hash.split(':')
  const expected = Buffer.from(key, 'base64')
  const given = await derive(password, Buffer.from(salt, 'base64'), 32)
  return expected.length === given.length && timingSafeEqual(expected, given)
}
