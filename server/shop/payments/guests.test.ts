import { expect, test } from 'vitest'
import { dice } from '../../testing/dice.ts'
import { reckoningGuests, type Dinner, type Step } from '../../testing/dinner.ts'
import { arrivals } from '../../testing/house.ts'

const often = ['order', 'order', 'use coupons', 'ask the manager', 'pay by code', 'complain', 'recharge']
const now_and_then = ['show the card', 'pay by card', 'show a code', 'pay the shown code', 'check out', 'serve']
const rarely = ['send a cart again', 'change the menu', 'open the bill again', 'take a recharge back']
const acts = [...often, ...often, ...now_and_then, ...rarely]

/** Several guests of a table who each pay their own, change their minds before they do, or don't like what has come */
const each = ['order', 'send a cart again', 'send a cart again', 'pay by code', 'pay by card', 'show a code']
const theirOwn = [...each, 'pay the shown code', 'complain', 'complain', 'ask the manager', 'ask the manager', 'serve']

/** The same number makes the same dinner; eight in a row are in the eight kinds of shop. */
function dinnerOf(seed: number): Dinner {
  const { random, pick } = dice(seed * 7919 + 1)
  const step = (name: string): Step => [name, random(1e6), random(1e6)]
  const house = { paysFirst: (seed & 1) > 0, pricesForAll: (seed & 2) > 0, combines: (seed & 4) > 0 }
  const goesOn = (acts: string[]) => Array.from({ length: 6 + random(16) }, () => step(pick(acts)))
  if (house.paysFirst && random(2)) {
    const begins: Step[] = [['recharge', 0, 0], ['recharge', 0, 0], step('show the card')]
    return { house, arrival: 'walks in', steps: [...begins, ...goesOn(theirOwn)] }
  }
  const arrival = pick(['walks in', ...arrivals] as const)
  const begins = random(3) ? ['order', 'order', 'show the card', 'use coupons'] : []
  return { house, arrival, steps: [...begins.map(step), ...goesOn(acts)] }
}

type Play = ReturnType<typeof reckoningGuests>

/** The shortest dinner that still goes wrong: whatever can be left out is. */
async function shortest(play: Play, dinner: Dinner) {
  let { steps } = dinner
  for (let place = 0; place < steps.length;) {
    const fewer = steps.toSpliced(place, 1)
    if (await play({ ...dinner, steps: fewer })) [steps, place] = [fewer, 0]
    else place++
  }
  return { ...dinner, steps }
}

/** `SEED=1000 DINNERS=5000 npm test -- payments/guests` plays others. */
const first = Number(process.env.SEED ?? 0)
const count = Number(process.env.DINNERS ?? 240)

test('guests owe, get back and keep what they have reckoned on paper, in every kind of shop', async () => {
  const play = reckoningGuests()
  const happened = new Set<string>()
  for (let seed = first; seed < first + count; seed++) {
    const dinner = dinnerOf(seed)
    if (!(await play(dinner, happened))) continue
    const story = await play(await shortest(play, dinner))
    expect.fail(`SEED=${seed} DINNERS=1 repeats it, where ${JSON.stringify(dinner.house)}\n${story}`)
  }
  if (count > 100) expect([...happened].sort()).toEqual([...new Set([...acts, 'leave'])].sort())
})
