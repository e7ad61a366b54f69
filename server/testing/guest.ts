import { isCoupon, reckon, sumOf, times, type Dish, type Line, type OfferOnBill } from './offers.ts'

export interface House {
  paysFirst: boolean
  pricesForAll: boolean
  combines: boolean
}

export type Complaint = 'back' | 'change' | 'gift'

type Way = 'money' | 'card'

interface Payment {
  way: Way | 'friend' | 'deposit' | 'let go'
  left: number
  /** The dishes that it was for */
  dishes: number[]
}

/** Dishes with what is left of their prices, and what each offer took off. */
interface Reckoned {
  dishes: (Line & { cost: number; cheap: boolean; left: number })[]
  off: Map<OfferOnBill, number>
  cost: number
  /** What was on the bill, also if it took nothing off */
  known: OfferOnBill[]
  worth: number
  waits: boolean
}

/** Coupons may take so much off together before a manager is asked. */
export const limit = 60_00

/**
 * A guest who reckons along on paper: what the meal costs, what comes back, and what is left on the card. It holds to what
 * people are told of prices and offers, and asks the shop for nothing.
 */
export function guest({ paysFirst, pricesForAll, combines }: House) {
  const at = {
    lines: [] as Line[],
    /** Those that dishes have left which were paid */
    carts: new Set<string>(),
    offers: [] as OfferOnBill[],
    payments: [] as Payment[],
    card: 0,
    /** On the card of somebody who eats with them */
    friend: 0,
    /** What recharges left of prices, in percent */
    discounts: [] as number[],
    isMember: false,
    agreed: 0,
    rounds: 0,
    gifts: 0,
    closed: false,
  }

  /**
   * The cheapest way to pay these dishes. Coupons that are worth much wait for a manager, all together. What only the
   * balance gets cheaper is cheaper for the part that the balance pays.
   */
  function bill(way: Way, lines = at.lines, offers = at.offers): Reckoned {
    const byCard = way === 'card' && at.card > 0
    const rate = Math.min(100, ...at.discounts)
    const part = byCard ? partToPay(lines) : 1
    const partly = (usual: number, price: number) => usual - Math.round((usual - price) * part)
    const memberPrice = ({ price, member }: Dish) => (pricesForAll ? member : partly(price, member))
    const best = (offers: OfferOnBill[], waits = false) => {
      const paying = (priceOf: (dish: Dish) => number, forMembers = true) =>
        reckon(lines, offers, { priceOf, forMembers, waits, combines })
      const ways = [paying(({ price }) => price, false)]
      if (at.isMember && byCard && rate < 100) {
        const left = ({ price, firm }: Dish) => (firm ? price : Math.round((price * rate) / 100))
        ways.unshift(paying((dish) => partly(pricesForAll ? dish.member : dish.price, left(dish))))
      }
      if (at.isMember && (byCard || pricesForAll)) ways.unshift(paying(memberPrice))
      const least = Math.min(...ways.map(({ cost }) => cost))
      return ways.find(({ cost }) => cost === least)!
    }
    const all = best(offers)
    const worth = sumOf([...all.off].map(([offer, part]) => (isCoupon(offer) ? part : 0)))
    const isMore = ([offer, part]: [OfferOnBill, number]) => isCoupon(offer) && (!offer.paid || part > offer.took!)
    const waits = worth > Math.max(limit, at.agreed) && ([...all.off].some(isMore) || !offers.every(isKept))
    return { ...(waits ? best(offers.filter(isKept), waits) : all), known: offers, worth, waits }
  }

  /** A deposit may have paid a part of what is still open: what is left of it once the dishes that are paid were. */
  function partToPay(lines: Line[]) {
    const price = sumOf(lines.map(({ paid }) => paid?.cost ?? 0)) - sumOf(at.offers.map(({ took = 0 }) => took))
    const ahead = Math.max(received() - Math.max(price, 0), 0)
    const left = Math.max(bill('money', lines).cost - received(), 0)
    return ahead ? left / (left + ahead) : 1
  }

  const isKept = (offer: OfferOnBill) => offer.paid || !isCoupon(offer)
  /** A coupon that is only chosen covers nothing until the payment is confirmed. */
  const surely = () => bill('money', at.lines, at.offers.filter(isKept))

  const received = () => sumOf(at.payments.map(({ left }) => left))
  const unpaid = () => at.lines.filter(({ paid }) => !paid)
  const open = (way: Way) => Math.max(bill(way).cost - received(), 0)
  /** A card that can't pay all of it pays a part at ordinary prices. */
  const due = (way: Way) => (way === 'card' && open(way) > at.card ? open('money') : open(way))

  /** Less than one yuan may be let go, for each meal once. */
  const letGo = () => sumOf(at.payments.filter(({ way }) => way === 'let go').map(({ left }) => left))
  const isLittle = () => !due('money') || due('money') + letGo() < 100

  /** What is unpaid of this bill is paid for, at its prices and with its offers. */
  function keep({ dishes, off }: Reckoned) {
    const asked = dishes.filter(({ paid }) => !paid)
    const cheap = asked.some(({ cost, dish, num }) => cost < times(dish.price, num))
    const round = paysFirst ? ++at.rounds : 0
    for (const { id, cost } of asked)
      Object.assign(
        at.lines.find((line) => line.id === id)!,
        { paid: { cost, cheap }, placed: true, round },
      )
    for (const [offer, part] of off)
      if (part) Object.assign(offer, { took: part, ...(!offer.paid && { paid: true, round }) })
  }

  /** What a dish was granted leaves with it. */
  function takeBackGranted() {
    const { off } = surely()
    at.offers = at.offers.filter((offer) => !offer.paid || !isCoupon(offer) || off.get(offer))
    for (const offer of at.offers) offer.took = offer.took && Math.min(offer.took, off.get(offer) ?? 0)
  }

  /** First to whoever paid for the dish that left, then of the latest payment; a deposit stays until the end. */
  function giveBack(sum: number, gone?: number) {
    let left = sum
    const turn = ({ way, dishes }: Payment) => (way === 'let go' ? 2 : dishes.includes(gone!) ? 0 : 1)
    for (const payment of at.payments.toReversed().sort((one, other) => turn(one) - turn(other))) {
      if (left <= 0 || (payment.way === 'deposit' && !at.closed)) continue
      const part = Math.min(left, payment.left)
      payment.left -= part
      left -= part
      if (payment.way === 'card') at.card += part
      if (payment.way === 'friend') at.friend += part
    }
  }

  const priceOfPaid = () =>
    bill(
      'money',
      at.lines.filter(({ paid }) => paid),
      at.offers.filter(isKept),
    ).cost

  /** What was paid beyond the price goes back. */
  function giveBackExcess(gone?: number) {
    takeBackGranted()
    giveBack(received() - surely().cost, gone)
  }

  function close() {
    const last = bill('money')
    const left = last.cost - received()
    if (left > 0) at.payments.push({ way: 'let go', left, dishes: [] })
    keep(last)
    dropCoupons()
    at.closed = true
    giveBackExcess()
  }

  /** Nobody pays for what was never made, and a deposit waits for nothing more. */
  function leave() {
    at.lines = at.lines.filter(({ placed }) => placed)
    dropCoupons()
    at.closed = true
    giveBackExcess()
  }

  /** Those that nothing was paid with stay with the guest. */
  const dropCoupons = () => void (at.offers = at.offers.filter(isKept))

  /** … and a manager who refuses them means that the others take no more either. */
  function refuse() {
    dropCoupons()
    for (const offer of at.offers) offer.refused = true
    follow()
  }

  /**
   * Money has come for what the guest was shown. What was ordered or chosen since has no part in it; but what has made
   * the meal cheaper finds nothing else to pay, and then that money comes back.
   */
  function payFor(asked: Reckoned) {
    const lines = asked.dishes.filter(({ paid }) => !paid)
    const there = lines.filter(({ id }) => unpaid().some((line) => line.id === id))
    const missed = lines.find((line) => !there.includes(line))
    const isOffered = [...asked.off].every(([offer, part]) => !part || at.offers.includes(offer))
    if (!lines.length || (missed && !paysFirst) || !isOffered) return
    const isCheaper = received() > bill('money').cost
    if (isCheaper && unpaid().length === there.length) keep(bill('money'))
    else if (there.length) keep({ ...asked, dishes: there })
    takeBackGranted()
    // Nobody pays for the dish of somebody else because their own has left.
    if (missed && !at.closed) giveBack(received() - priceOfPaid(), missed.id)
  }

  const dishesOf = ({ dishes }: Reckoned) => dishes.filter(({ paid }) => !paid).map(({ id }) => id)

  function pay(sum: number, asked: Reckoned, closes: boolean) {
    at.payments.push({ way: 'money', left: sum, dishes: dishesOf(asked) })
    payFor(asked)
    // Guests without a dish, whose money goes back, have their table still.
    const isMeal = at.lines.length + at.gifts > 0 || at.payments.some(({ way, left }) => way === 'deposit' && left)
    if (closes && !due('money') && isMeal) close()
    else follow()
  }

  /**
   * What comes of any change: guests who pay first wait for nothing that is paid or covered, and owe nothing then.
   * What a deposit covers is settled in the end.
   */
  function follow(gone?: number) {
    const isCovered = () => surely().cost <= received()
    const isFree = () => surely().dishes.every(({ paid, left }) => paid || !left)
    const hasDeposit = at.payments.some(({ way }) => way === 'deposit')
    if (paysFirst && !at.closed && unpaid().length && isCovered())
      if (hasDeposit && !isFree()) for (const line of at.lines) line.placed = true
      else keep(surely())
    giveBackExcess(gone)
    const isLeft = received() > surely().cost || unpaid().length > 0
    if (paysFirst && !at.closed && isCovered() && !isLeft && at.lines.length + at.gifts) close()
  }

  function payByCard(sum: number) {
    const last = bill(open('card') <= at.card ? 'card' : 'money')
    at.card -= sum
    at.payments.push({ way: 'card', left: sum, dishes: dishesOf(last) })
    if (last.cost > received()) return
    keep(last)
    follow()
  }

  /**
   * A dish leaves the bill. Tells what that falls by, but for the last fen that nobody had paid. Where
   * guests pay first, whoever paid for it has their money back, and it pays for nobody else's; but
   * another dish may take its place.
   */
  function remove(id: number, complaint: Complaint) {
    const asked = () => surely().cost - letGo()
    const [before, worth] = [asked(), priceOfPaid()]
    const { cart, placed } = at.lines.find((line) => line.id === id)!
    if (cart && (placed || complaint === 'gift')) at.carts.add(cart)
    at.lines = at.lines.filter((line) => line.id !== id)
    if (complaint === 'gift') at.gifts++
    takeBackGranted()
    if (paysFirst && !at.closed && complaint !== 'change') giveBack(worth - priceOfPaid(), id)
    follow(id)
    return Math.max(before - asked(), 0)
  }

  return {
    at,
    bill,
    due,
    isLittle,
    received,
    unpaid,
    pay,
    payFor,
    payByCard,
    follow,
    close,
    leave,
    remove,
    refuse,
    dishesOf,
  }
}
