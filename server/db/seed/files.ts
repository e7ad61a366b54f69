import { saveFile } from '../../shop/people/files.ts'
import { serveTables } from '../../shop/people/served-tables.ts'
import type { Shop } from '../../shop/shop.ts'
import type { Demo } from './index.ts'
import { personOf } from './persona.ts'

/** Born on, from, man (1) or woman (2). */
const born: Record<string, [day: string, origin: string, gender: 1 | 2]> = {
  laoban: ['1972-03-18', '浙江杭州', 1],
  dianzhang: ['1981-11-02', '浙江绍兴', 2],
  jingli: ['1986-06-25', '江苏无锡', 1],
  fuwuyuan: ['1998-05-01', '安徽黄山', 2],
  shouyin: ['1994-09-14', '浙江嘉兴', 2],
  chushizhang: ['1978-01-30', '四川成都', 1],
  chushi: ['1993-12-08', '四川绵阳', 1],
  caiwu: ['1989-07-19', '浙江杭州', 2],
  xinren: ['2003-02-11', '江西上饶', 1],
  huangli: ['1999-10-23', '安徽六安', 2],
  heting: ['2001-04-06', '浙江金华', 2],
  luojia: ['2000-08-17', '湖南长沙', 2],
  majun: ['1990-03-03', '山东济南', 1],
  gaofeng: ['1995-11-27', '江苏扬州', 1],
  songyun: ['1997-06-09', '福建福州', 1],
  lianghong: ['1984-12-21', '河南信阳', 2],
}

/** They share the tables of the hall and by the lake. In rooms and at banquets they take turns. */
const waitresses = ['fuwuyuan', 'huangli', 'heting', 'luojia']

export function seedFiles(shop: Shop, { restaurant }: Demo) {
  const owner = personOf(shop, 'laoban', restaurant)
  const idOf = (username: string) => personOf(shop, username, restaurant).staff.id
  for (const [username, [birthday, origin, gender]] of Object.entries(born))
    saveFile(owner, idOf(username), { birthday, origin, gender, nation: '汉族' }, '')
  saveFile(
    owner,
    idOf('fuwuyuan'),
    {
      present_addr: '学院街22号3单元401室',
      home_addr: '安徽省黄山市屯溪区',
      married: '未婚',
      children: '无',
      education: '大专',
      education_record: [
        {
          start: '2016-09-01',
          end: '2019-06-30',
          school: '黄山旅游学校',
          major: '酒店管理',
          graduate: '毕业',
          remark: '',
        },
      ],
      work_record: [
        {
          start: '2019-07-15',
          end: '2023-02-28',
          company: '云谷饭店',
          title: '服务员',
          salary: '3800',
          remark: '搬到本地',
        },
      ],
      emergency: [{ name: '王建军', relation: '父亲', phone: '10000000104', addr: '安徽省黄山市屯溪区' }],
    },
    '',
  )

  const tables = shop.sql.all<{ id: number }>`
    select id from tables where store_id = ${restaurant} and (name like 'A%' or name like 'B%') order by id`
  const each = tables.length / waitresses.length
  waitresses.forEach((username, turn) => {
    const served = tables.slice(turn * each, (turn + 1) * each)
    serveTables(
      owner,
      idOf(username),
      served.map(({ id }) => id),
    )
  })
}
