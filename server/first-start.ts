import { randomInt } from 'node:crypto'
import { isEmpty, seed } from './db/seed/index.ts'
import { seedOwn } from './db/seed/own.ts'
import { people } from './db/seed/people.ts'
import { settings } from './settings.ts'
import { hashPassword } from './shop/passwords.ts'
import type { Shop } from './shop/shop.ts'

const { owner, demoPassword } = settings

/** An empty folder becomes the demo, or the restaurant of the owner that the settings name. */
export async function makeShop(shop: Shop) {
  if (!isEmpty(shop)) {
    if (owner) console.log('该文件夹中已有门店，OWNER 不起作用。')
    return
  }
  const password = (!owner && demoPassword) || String(randomInt(1e7, 1e8))
  // Said first: a shop that was made, but whose password nobody saw, would be lost.
  if (owner) {
    console.log(`正在准备您的餐厅。登录手机号 ${owner}，密码 ${password}（仅显示这一次，登录后请修改）。`)
    return seedOwn(shop, owner, await hashPassword(password))
  }
  console.log('正在准备演示门店，约需半分钟…')
  console.log(`演示账号（密码均为 ${password}，仅显示这一次）：`)
  for (const { name, username, position } of people.slice(0, 9))
    console.log(`  ${username.padEnd(12)} ${position ?? '新同事，尚无职位'} ${name}`)
  seed(shop, await hashPassword(password))
}
