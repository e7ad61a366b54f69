/** Money is whole fen everywhere in the shop; yuan exist only in what the phones send and see. */
export const toYuan = (fen: number) => fen / 100

export const yuanText = (fen: number) => `¥${toYuan(fen).toFixed(2)}`
