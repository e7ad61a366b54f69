import { openDatabase, type Database } from '../db/database.ts'
import { settings } from '../settings.ts'
import { limits, type Limits } from './limits.ts'
import type { Listener } from './listener.ts'
import { openPrinters, type Printers } from './printers/printers.ts'
import { consoleSms, type SmsService } from './sms.ts'

/** The services that every part of the shop works with. Built once, and passed in. */
export interface Shop extends Database {
  /** Unix seconds. The seed turns this clock back to live through a year. */
  now(): number
  limits: Limits
  sms: SmsService
  printers: Printers
  listeners: Listener[]
}

/** The shop as a phone calls it. */
export interface CalledShop extends Shop {
  /** The phone's address in the network */
  address?: string
  /** Who is logged in there, also where somebody logs in anew */
  colleague?: number
  /** The number of what the phone asks for. Sent again it is the same wish, and has to come to the same. */
  request?: string
}

/** The shop as one of its people sees it: all that they do happens in the store they entered. */
export interface StaffedShop extends CalledShop {
  staff: Staff
  /** The token of the session they work in. */
  session: string
}

/** The shop, and in whose name something is booked. Payments come in when nobody is logged in. */
export type ActingShop = Shop & { staff: Pick<Staff, 'id' | 'store_id'> }

export interface Staff {
  id: number
  name: string
  store_id: number
  /** Their position; a new colleague may have none yet. */
  department_id: number | null
  /** 0 staff, 1 and above manage, 3 may add stores */
  level: number
}

export function openShop(file: string, listeners: Listener[]): Shop {
  // Days and weeks are the shop's, wherever this machine believes it stands.
  process.env.TZ = settings.timeZone
  const now = () => Math.floor(Date.now() / 1000)
  const printers = openPrinters(settings.printers)
  return { ...openDatabase(file), now, limits: limits(), sms: consoleSms, printers, listeners }
}
