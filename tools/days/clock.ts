/**
 * From now on the clock runs so many milliseconds ahead of the machine's. Pages of the browser tests get this function as
 * it stands, so it uses nothing from outside.
 */
export function moveClock(ahead: number) {
  const { now } = Date
  Date.now = () => now() + ahead
  globalThis.Date = new Proxy(Date, {
    construct: (date, values, target) => Reflect.construct(date, values.length ? values : [date.now()], target) as Date,
  })
}
