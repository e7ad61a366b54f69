/*
 * Gives both demo stores their areas and numbered tables, and locks one of them.
 */
import type { Shop } from '../../shop/shop.ts'
import type { Demo } from './index.ts'

/** Area, the first letter of its tables, how many, their seats. */
const restaurantAreas = [
  ['大厅', 'A', 16, 4],
  ['湖景区', 'B', 8, 6],
  ['包间', 'V', 6, 10],
  ['宴会区', 'Y', 12, 10],
] as const

export function seedTables({ sql }: Shop, { restaurant, noodleBar }: Demo) {
  const add = (store: number, area: string, letter: string, count: number, people: number) => {
    const { lastInsertRowid } = sql.run`insert into areas (store_id, name) values (${store}, ${area})`
    // The year's parties are seated only where this is 0, so the twelve tables of 宴会区 get none of
    // its orders.
    const compartment = area === '宴会区' ? 2 : 0
    // Two digits: number 2 under V gives V02, the name that seedRequests looks up.
    for (let number = 1; number <= count; number++)
      sql.run`
        insert into tables (store_id, area_id, name, people, compartment)
        values (${store}, ${lastInsertRowid}, ${letter + String(number).padStart(2, '0')}, ${people}, ${compartment})`
  }
  for (const [area, letter, count, people] of restaurantAreas) add(restaurant, area, letter, count, people)
  // With four seats each, the year's parties of five or more find no table here.
  add(noodleBar, '堂食区', 'M', 10, 4)
  // Under repair.
  sql.run`update tables set locked = 1 where store_id = ${restaurant} and name = 'B08'`
}
