/** The ways to cook a dish */
export const methods = [...'煎炒烹炸蒸煮炖煲烧焖熘烤熬焗汆']
