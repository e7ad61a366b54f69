/*
 * Writes the restaurant's handbook from a nested literal: categories, their documents, and in each
 * a tree of headings and paragraphs. The manager saves all of it, and each document is complete
 * before staff open or finish it under their own names. Ids flow downwards, from category to
 * document to heading, so a parent is saved before what hangs below it.
 */
import { categoriesOf, saveCategory } from '../../shop/handbook/categories.ts'
import { finishDocument, openDocument, saveContent, saveDocument } from '../../shop/handbook/documents.ts'
import type { Shop } from '../../shop/shop.ts'
import type { Demo } from './index.ts'
import { personOf } from './persona.ts'

interface House {
  title: string
  description: string
  /** Headings with their paragraphs, or with headings of their own */
  body: Contents
  /**
   * Usernames of those who finished the document; those in begun have only opened it. No document
   * lists a person in both.
   */
  read?: string[]
  begun?: string[]
}
interface Contents {
  /**
   * An array ends a branch and an object goes one level deeper, to any depth. Headings are saved
   * in the order written, which holds as long as none is a plain whole number, because JavaScript
   * lists such keys first.
   */
  [heading: string]: string[] | Contents
}

const handbook: Record<string, House[]> = {
  服务规范: [
    {
      title: '迎宾与点餐',
      description: '客人进门到下单，每一步怎么说、怎么做。',
      read: ['fuwuyuan', 'jingli', 'huangli'],
      begun: ['heting', 'xinren'],
      body: {
        迎宾: {
          门口: ['客人进门三步之内，微笑问好：“您好，欢迎光临，请问几位？”', '下雨天主动接过雨伞，递上伞套。'],
          带位: ['走在客人左前方一米处，遇台阶轻声提醒。', '带小孩的客人先问是否需要宝宝椅。'],
        },
        点餐: ['先问忌口，再推荐当日特色。', '下单前把菜品复述一遍，确认有没有需要“等叫”的菜。'],
        结账: ['把账单正面朝上放在客人手边，说明优惠。', '提醒客人带好随身物品。'],
      },
    },
    {
      title: '客诉处理',
      description: '先道歉，再解决，最后记录。',
      read: ['jingli'],
      begun: ['fuwuyuan'],
      body: {
        三步处理: ['放下手上的事，听客人说完，不打断、不解释。', '能退换的当场退换；超出权限的，两分钟内请经理到桌。'],
        记录: ['当天记进交班本，写清桌号、菜品与处理结果。'],
      },
    },
  ],
  后厨规范: [
    {
      title: '食材验收与存放',
      description: '收货、贴签、先进先出。',
      read: ['chushizhang'],
      begun: ['chushi'],
      body: {
        验收: ['冷冻品中心温度高于零下12度的，拒收。', '叶菜发黄、鱼眼浑浊的，拒收并拍照。'],
        存放: {
          冷藏: ['0到4度，生熟分层，熟上生下。'],
          冷冻: ['零下18度以下，每周除霜一次。'],
        },
      },
    },
    {
      title: '出菜标准',
      description: '分量、温度、摆盘和出菜时限。',
      begun: ['chushizhang'],
      body: { 时限: ['凉菜8分钟，热菜20分钟，整单不超过35分钟。'], 摆盘: ['盘边擦净，热菜配热盘。'] },
    },
  ],
  安全制度: [
    {
      title: '消防与用电',
      description: '每天开店前和打烊后各查一遍。',
      read: ['dianzhang', 'chushi'],
      body: {
        开店前: ['灭火器压力在绿区，疏散通道没有杂物。'],
        打烊后: ['关闭燃气总阀，拔掉非冷藏设备的插头，两人签字。'],
      },
    },
  ],
  人事制度: [
    {
      title: '考勤与请假',
      description: '排班、换班和请假怎么办。',
      read: ['fuwuyuan', 'shouyin'],
      body: { 考勤: ['班前10分钟到岗，整理仪容。'], 请假: ['事假提前一天，病假当天上班前告知经理。'] },
    },
  ],
}

/** The house rules, which some have read and others not. */
export function seedHandbook(shop: Shop, { restaurant }: Demo) {
  const manager = personOf(shop, 'dianzhang', restaurant)

  // Saves one level and calls itself for the levels below. 迎宾 is saved without a parent, 门口 with
  // the id of 迎宾, and the two sentences of 门口 as two entries with an empty title and the id of 门口
  // as parent.
  const write = (rule_id: number, contents: Contents, parent_id?: number) => {
    for (const [title, below] of Object.entries(contents)) {
      const heading = saveContent(manager, { rule_id, parent_id, title, content: '' })
      if (!Array.isArray(below)) write(rule_id, below, heading)
      else for (const content of below) saveContent(manager, { rule_id, parent_id: heading, title: '', content })
    }
  }

  for (const [name, documents] of Object.entries(handbook)) {
    saveCategory(manager, { name, cover: '' })
    // Takes the last category listed as the one just saved, so no other may be saved between these
    // two lines.
    const category_id = categoriesOf(manager).at(-1)!.id
    for (const { title, description, body, read = [], begun = [] } of documents) {
      const id = saveDocument(manager, { title, description, category_id })
      write(id, body)
      // Finishing is called directly, without opening the document first.
      for (const reader of read) finishDocument(personOf(shop, reader, restaurant), id)
      for (const reader of begun) openDocument(personOf(shop, reader, restaurant), id)
    }
  }
}
