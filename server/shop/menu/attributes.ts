import type { DishAttributes } from '#contract/dishes.ts'

/** Dishes keep the number, so a name can change and a new one only joins the end. */
const listed = (...names: string[]) => names.map((attr_name, index) => ({ id: index + 1, attr_name }))

export const attributes: DishAttributes = {
  1: listed('爆炒', '煎炸', '烧焖', '蒸煮', '炖煨', '熏烤', '凉拌', '熘烩', '面点'),
  2: listed('咸鲜', '麻辣', '香辣', '酸辣', '糖醋', '鱼香', '蒜香', '五香', '酱香', '甜香', '清淡'),
  3: listed('猪肉', '牛羊肉', '禽肉', '河鲜', '海鲜', '蛋奶', '豆制品', '蔬菜', '菌菇', '米面'),
}
