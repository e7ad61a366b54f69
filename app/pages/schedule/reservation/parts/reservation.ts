import { reservationType } from '#contract/codes.ts'
import type { Booked } from '#contract/tables.ts'
import { dateFormatter, shopTime } from '#app/utils/date.ts'

export const types = ['普通预约', '宴会厅预约']
export const kinds = ['普通预定', '生日宴预定']

/** The form of a reservation, as typed. Both types share it, so that nothing is lost on the way between them. */
export const emptyReservation = () => ({
  type: types[0]!,
  name: '',
  title: '先生',
  phone: '',
  date: '',
  time: '',
  kind: kinds[0]!,
  people: '',
  preorder: '否',
  standard_id: 0,
  standard_name: '',
  standard: '',
  tables: '',
  prepare_number: '',
  deposit: '',
  desc: '',
})
export type Reservation = ReturnType<typeof emptyReservation>

export const isBanquet = ({ type }: Pick<Reservation, 'type'>) => type === types[1]

/** The current hour has begun, and nobody can reserve for it any more: the next one takes its place. */
export function toCome(date: string, time: string) {
  if (!date || !time || `${date} ${time}` > dateFormatter(Date.now(), 'yyyy-mm-dd hh:MM')) return { date, time }
  const next = shopTime().add(1, 'hour')
  return { date: next.format('YYYY-MM-DD'), time: next.format('HH:00') }
}

/** The form of a reservation that was made. */
export function reservationOf(booked: Booked): Partial<Reservation> {
  const { name, phone, date, time, desc } = booked
  const people = String(booked.people)
  return {
    name,
    phone,
    date,
    time,
    desc,
    type: types[booked.type],
    kind: kinds[booked.book_type],
    deposit: String(Math.max(booked.deposit, booked.deposit_paid)),
    ...(booked.type === reservationType.table
      ? { people }
      : {
          tables: people,
          standard_name: booked.standard_name,
          standard: String(booked.standard),
          prepare_number: String(booked.prepare_number),
        }),
  }
}

export function bodyOf(form: Reservation, room_id: number) {
  const { name, title, phone, date, time, kind, people, preorder, standard_id, standard, desc } = form
  const shared = {
    room_id,
    phone,
    date,
    time,
    desc,
    // Many type it as they say it.
    name: /(先生|女士)$/.test(name.trim()) ? name.trim() : name + title,
    book_type: kinds.indexOf(kind),
    guarantee_deposit: form.deposit || 0,
  }
  if (!isBanquet(form)) return { ...shared, people, preorder: preorder === '是' ? (1 as const) : (0 as const) }
  const { tables, prepare_number } = form
  return { ...shared, standard_id, standard, people: tables, prepare_number, preorder: 0 as const }
}
