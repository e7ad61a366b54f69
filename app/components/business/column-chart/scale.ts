const steps = [1, 1.5, 2, 2.5, 3, 4, 5, 6, 8, 10]

/** Five even parts of an axis that ends above the highest value, in numbers that are easy to read. */
export function divisionsOf(highest: number) {
  const part = Math.max(highest, 5) / 5
  const power = 10 ** Math.floor(Math.log10(part))
  const step = steps.find((step) => step * power >= part)! * power
  return [0, 1, 2, 3, 4, 5].map((division) => division * step)
}

/** Short enough for the width of a column: 980, 12.5, 1.2万, 350万 */
export function short(value: number) {
  const isLong = Math.abs(value) >= 10_000
  const number = isLong ? value / 10_000 : value
  return `${Number(number.toFixed(Math.abs(number) < 100 ? 1 : 0))}${isLong ? '万' : ''}`
}

/** Keys as the server counts the parts of a period: 18 is an hour, 20260314 a day, 202603 a month. */
export function partName(key: string) {
  if (key.length <= 2) return `${key}时`
  const month = Number(key.slice(4, 6))
  return key.length === 6 ? `${month}月` : `${month}.${Number(key.slice(6))}`
}
