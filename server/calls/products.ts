/*
 * Presents finished goods, which are stored as dishes, under field names of their own. `productOf`
 * translates a dish into a product on the way out, and the save call translates back. It also acts
 * as the gate for calls that take an id, so an ordinary dish cannot be read, shelved or looked up
 * in the logs through them.
 */
import { itemType } from '#contract/codes.ts'
import type { Product, products } from '#contract/products.ts'
import { allow, saves, type Handlers } from '../call.ts'
import { between } from '../shop/days.ts'
import { salesOf, soldPortions } from '../shop/figures/sales.ts'
import { dishDetail, saveDish } from '../shop/menu/catalogue.ts'
import { dishesOf } from '../shop/menu/dishes.ts'
import { setShelf, shelfLog } from '../shop/menu/shelf.ts'
import { toYuan } from '../shop/money.ts'
import { pageOf } from '../shop/paging.ts'
import { ensureMay, may } from '../shop/people/access.ts'
import { refuseGone } from '../shop/refusal.ts'
import type { StaffedShop } from '../shop/shop.ts'

/** The finished goods of the menu, under the names that those who buy them in know them by. */
function productOf(shop: StaffedShop, id: number): Product {
  const dish = dishDetail(shop, id)
  // An id may belong to an ordinary dish, which is answered as if the product were gone.
  if (!dish.is_product) refuseGone('成品')
  const { name, brand, stocks, stock_change, classification_id, is_show } = dish
  return {
    id,
    name,
    brand,
    stocks,
    stock_change,
    classification_id,
    is_show,
    cost: dish.gross_profit,
    price: dish.selling_price,
    spec: dish.unit,
    pic: dish.photo,
    pic_w: dish.photo_w,
    pic_h: dish.photo_h,
  }
}

/**
 * Supplies the stored values for a save. A blank cost becomes undefined, and both stock fields are
 * emptied so that the current stock is not carried into the form.
 */
function productForm(shop: StaffedShop, id: number) {
  const { cost, ...product } = productOf(shop, id)
  return { ...product, cost: cost === '' ? undefined : cost, stocks: undefined, stock_change: undefined }
}

export const productCalls: Handlers<typeof products> = {
  'front/product/index/': allow('staff', ({ name, ...paging }, shop) => {
    // Paging comes first, so the details are fetched only for the dishes on the page.
    const page = pageOf(dishesOf(shop, { key: name, is_product: itemType.product }), paging)
    const ids = page.data.map(({ id }) => id)
    const sold = may(shop, 'dish costs') ? soldPortions(shop, ids) : () => undefined
    return { ...page, data: ids.map((id) => ({ ...productOf(shop, id), volume: sold(id) })) }
  }),
  'front/product/view/': allow('staff', ({ id }, shop) => productOf(shop, id)),
  'front/product/handle/': saves(
    productForm,
    allow('offer dishes', ({ id, cost, price, spec, pic, pic_w, pic_h, ...same }, shop) => {
      // Offering dishes is enough to add a product, but changing an existing one needs this
      // further right.
      if (id) ensureMay(shop, 'edit dishes')
      // Called only for its refusal: without it, the id of an ordinary dish would be saved below
      // as a product.
      if (id) productOf(shop, id)
      // Reverses the renaming in `productOf`. The fixed fields follow the spread, so nothing in
      // `same` can override `is_product`.
      saveDish(shop, id, {
        ...same,
        is_product: itemType.product,
        gross_profit: cost,
        selling_price: price,
        unit: spec,
        photo: pic,
        photo_w: pic_w,
        photo_h: pic_h,
      })
      return ''
    }),
  ),
  'front/product/update/': allow('offer dishes', ({ id, type, remark }, shop) =>
    setShelf(shop, [productOf(shop, id).id], type, remark),
  ),
  'front/product/logs/': allow('dish records', ({ id, ...paging }, shop) => {
    // Rows are rebuilt field by field, so only these reach the client, with the price converted by
    // `toYuan` and a missing stall name sent as an empty string.
    const sales = salesOf(shop, productOf(shop, id).id, between(), paging, true)
    return {
      ...sales,
      data: sales.data.map(({ id, order_sn, create_time, price, status, stall_name }) => ({
        id,
        order_sn,
        create_time,
        price: toYuan(price),
        dishes_status: status,
        stall_name: stall_name ?? '',
      })),
    }
  }),
  'front/product/statuslog/': allow('dish records', ({ id, ...paging }, shop) =>
    shelfLog(shop, { id: productOf(shop, id).id }, paging),
  ),
}
