import type { LineStatus, Shelf } from './codes.ts'
import { shelfChange, type ShelfChange } from './dishes.ts'
import type { PagedList } from './reply.ts'
import { body, clearable, id, paging, record, text, yuan } from './schema.ts'

/** A finished good as those who buy it in see it. It is the same record as on the menu, under the same id. */
export interface Product {
  id: number
  name: string
  brand: string
  /** What it is bought for; empty if nobody said */
  cost: number | ''
  price: number
  spec: string
  stocks: number
  stock_change: number
  classification_id: number
  pic: string
  pic_w: string
  pic_h: string
  is_show: Shelf
}

export interface ProductSale {
  id: number
  order_sn: string
  create_time: number
  price: number
  /** Told of what was returned, exchanged, refunded or given away */
  dishes_status: LineStatus
  stall_name: string
}

export const products = {
  'front/product/index/': body({ ...paging, name: text.default('') }).gives<PagedList<Product & { volume?: number }>>(),
  'front/product/view/': body({ id }).gives<Product>(),
  /** Adds a finished good, or changes what is given of the one that `id` names. */
  'front/product/handle/': record({
    id: id.default(0),
    name: text.optional().describe('名称'),
    brand: text.optional().describe('品牌'),
    cost: clearable(yuan).describe('进货价格'),
    price: clearable(yuan).describe('售出价格'),
    spec: text.optional().describe('规格'),
    stocks: text.optional(),
    stock_change: id.optional(),
    classification_id: clearable(id).describe('品类'),
    pic: text.optional().describe('图片'),
    pic_w: text.optional().describe('图片'),
    pic_h: text.optional().describe('图片'),
  }).gives<''>(),
  'front/product/update/': body({ ...shelfChange, id }).gives<string>(),
  'front/product/logs/': body({ ...paging, id }).gives<PagedList<ProductSale>>(),
  'front/product/statuslog/': body({ ...paging, id }).gives<PagedList<ShelfChange>>(),
}
