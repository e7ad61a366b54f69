/** Where each row begins, and at last where the list ends. */
export function placesOf<Row>(rows: readonly Row[], height: number | ((row: Row) => number)) {
  const places = [0]
  for (const row of rows) places.push(places.at(-1)! + (typeof height === 'number' ? height : height(row)))
  return places
}

/** The row that covers this place. */
export function rowAt(places: readonly number[], place: number) {
  let [low, high] = [0, Math.max(places.length - 2, 0)]
  while (low < high) {
    const middle = Math.ceil((low + high) / 2)
    if (places[middle]! <= place) low = middle
    else high = middle - 1
  }
  return low
}
