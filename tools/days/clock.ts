/** Preloaded with `--import`: this program, and all that it starts, live so many milliseconds ahead of the machine. */
const ahead = Number(process.env.CLOCK_AHEAD ?? 0)
const machine = Date.now
const now = () => machine() + ahead

globalThis.Date = new Proxy(Date, {
  construct: (date, values, target) => Reflect.construct(date, values.length ? values : [now()], target) as Date,
  get: (date, name) => (name === 'now' ? now : Reflect.get(date, name)),
})
