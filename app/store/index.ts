import { defineStore } from 'pinia'
import { cacheState } from './caches.ts'
import { cartState } from './carts.ts'
import { sessionState } from './session.ts'

/** What all pages share. */
export const useStore = defineStore('app', () => {
  const session = sessionState()
  return { ...session, ...cartState(), ...cacheState(session.userInfo) }
})
