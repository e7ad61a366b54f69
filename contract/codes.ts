/**
 * The codes that phone, server and database speak in, each with its name and the label that people read; one file for an
 * area, and this one for all who ask. Free of zod, so the app may import values from here:
 * `if (line.dishes_status === lineStatus.served) …`
 */
export * from './codes/books.ts'
export * from './codes/dining.ts'
export * from './codes/house.ts'
export * from './codes/members.ts'
export * from './codes/menu.ts'
export * from './codes/pay.ts'
export * from './codes/payments.ts'
