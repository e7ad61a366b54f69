/** Money is whole fen everywhere in the shop; yuan exist only in what the phones send and see. */
export const toYuan = (fen: number) => fen / 100

/** For a page that shows an amount as it comes: 88.50 */
export const digits = (fen: number) => toYuan(fen).toFixed(2)

export const yuanText = (fen: number) => `¥${digits(fen)}`
