/** Chance that falls the same way each time. */
export function dice(seed: number) {
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647
    return seed % below
  }
  return { random, pick: <Item>(items: readonly Item[]) => items[random(items.length)]! }
}
