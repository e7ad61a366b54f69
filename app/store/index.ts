/*
 * Merges the state builders into one Pinia store; the session comes first because the caches watch
 * its user's token to empty themselves.
 */
import { defineStore } from 'pinia'
import { cacheState } from './caches.ts'
import { cartState } from './carts.ts'
import { deviceState } from './device.ts'
import { sessionState } from './session.ts'
import { staffFileState } from './staff-file.ts'

/** What all pages share. */
export const useStore = defineStore('app', () => {
  const session = sessionState()
  return { ...deviceState(), ...session, ...staffFileState(), ...cartState(), ...cacheState(session.userInfo) }
})
