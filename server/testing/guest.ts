/** A dish as the menu has it, in fen: for everybody, and for members. */
export interface Dish {
  id: number
  name: string
  price: number
  member: number
  /** Nothing makes it cheaper but a coupon that names it */
  firm?: boolean
  weighed?: boolean
  /** Of the category that a coupon gives any dish of */
  cold?: boolean
}

export interface Offer {
  name: string
  kind: 'dish' | 'recharge' | 'amount'
  reaches(dish: Dish): boolean
  /** Fen; of a recharge the most that it takes off */
  sum?: number
  /** Percent, where it follows what is eaten */
  share?: number
  /** The least that the whole meal has to come to */
  from?: number
  /** It gives one dish alone, and so chooses before others that give any */
  choosy?: boolean
}

interface OfferOnBill extends Offer {
  paid: boolean
  round: number
  /** Once it was paid with: what it took off then */
  took?: number
  /** A manager refused that it takes more */
  refused?: boolean
}

interface Line {
  id: number
  dish: Dish
  num: number
  cart?: string
  /** Where guests pay first: the payment that it was a part of */
  round: number
  /** What it cost, and whether members had it cheaper then */
  paid?: { cost: number; cheap: boolean }
}

export interface House {
  paysFirst: boolean
  pricesForAll: boolean
  combines: boolean
}

type Way = 'money' | 'card'

export const sumOf = (amounts: Iterable<number>) => [...amounts].reduce((sum, amount) => sum + amount, 0)
const times = (price: number, num: number) => Math.round((price * Math.round(num * 100)) / 100)
const isCoupon = ({ kind }: Offer) => kind !== 'recharge'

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
    payments: [] as { way: Way | 'deposit' | 'let go'; left: number }[],
    card: 0,
    /** What recharges left of prices, in percent */
    discounts: [] as number[],
    isMember: false,
    agreed: 0,
    rounds: 0,
    gifts: 0,
    closed: false,
  }

  /** What each offer takes off these dishes at these prices: dishes first, then recharges, then amounts. */
  function reckon(
    lines: Line[],
    offers: OfferOnBill[],
    priceOf: (dish: Dish) => number,
    forMembers: boolean,
    waits: boolean,
  ) {
    const dishes = lines.map((line) => {
      const { cost, cheap } = line.paid ?? { cost: times(priceOf(line.dish), line.num), cheap: forMembers }
      const portions = Number.isInteger(line.num) ? line.num : 1
      return { ...line, cost, cheap, left: cost, portions, portion: Math.round(cost / portions) }
    })
    // What few offers reach is taken from first.
    const rank = ({ dish, cheap }: (typeof dishes)[number]) => (dish.firm ? 0 : 2) + (cheap ? 0 : 1)
    dishes.sort((one, other) => rank(one) - rank(other))
    const turn = ({ kind, paid, choosy }: OfferOnBill) =>
      ['dish', 'recharge', 'amount'].indexOf(kind) * 4 + (paid ? 0 : 2) + (choosy ? 0 : 1)

    const ordinary = sumOf(lines.map(({ dish, num }) => times(dish.price, num)))
    const off = new Map<OfferOnBill, number>()
    for (const offer of offers.toSorted((one, other) => turn(one) - turn(other))) {
      const { kind, paid, round, from = 0, sum = 0, share, took = 0, refused } = offer
      if (!paid && ordinary < from) continue
      const reached = dishes.filter(
        (line) => line.round === round && offer.reaches(line.dish) && (kind === 'recharge' || combines || !line.cheap),
      )
      const [dearest] = reached.filter(({ portions }) => portions).sort((one, other) => other.portion - one.portion)
      if (kind === 'dish' && dearest) dearest.portions--
      const part = share ? Math.round((sumOf(reached.map(({ left }) => left)) * share) / 100) : sum
      const whole = kind === 'dish' ? (dearest?.portion ?? 0) : Math.min(part, sum)
      // What it takes beyond what it was paid with is for a manager to allow, like any coupon.
      const most = paid && isCoupon(offer) && (waits || refused) ? Math.min(whole, took) : whole
      let open = most
      for (const dish of kind === 'dish' && dearest ? [dearest] : reached) {
        const taken = Math.min(open, dish.left)
        dish.left -= taken
        open -= taken
      }
      off.set(offer, most - open)
    }
    return { dishes, off, cost: sumOf(dishes.map(({ left }) => left)) }
  }

  /**
   * The cheapest way to pay these dishes. Coupons that are worth much wait for a manager, all together. What only the balance
   * gets cheaper is cheaper for the part that the balance pays.
   */
  function bill(way: Way, lines = at.lines, offers = at.offers): Reckoned {
    const byCard = way === 'card' && at.card > 0
    const rate = Math.min(100, ...at.discounts)
    const part = byCard ? partToPay(lines) : 1
    const partly = (usual: number, price: number) => usual - Math.round((usual - price) * part)
    const memberPrice = ({ price, member }: Dish) => (pricesForAll ? member : partly(price, member))
    const best = (offers: OfferOnBill[], waits = false) => {
      const ways = [reckon(lines, offers, ({ price }) => price, false, waits)]
      if (at.isMember && byCard && rate < 100) {
        const left = ({ price, firm }: Dish) => (firm ? price : Math.round((price * rate) / 100))
        ways.unshift(
          reckon(lines, offers, (dish) => partly(pricesForAll ? dish.member : dish.price, left(dish)), true, waits),
        )
      }
      if (at.isMember && (byCard || pricesForAll)) ways.unshift(reckon(lines, offers, memberPrice, true, waits))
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
        { paid: { cost, cheap }, round },
      )
    for (const [offer, part] of off)
      if (part) Object.assign(offer, { took: part, ...(!offer.paid && { paid: true, round }) })
  }

  /** What was paid beyond the price goes back, the latest first; a deposit stays until the end. */
  function giveBack() {
    const { off, cost } = surely()
    at.offers = at.offers.filter((offer) => !offer.paid || !isCoupon(offer) || off.get(offer))
    // What a dish was granted leaves with it.
    for (const offer of at.offers) offer.took = offer.took && Math.min(offer.took, off.get(offer) ?? 0)
    let excess = received() - cost
    const isLast = ({ way }: (typeof at.payments)[number]) => Number(way === 'let go')
    for (const payment of at.payments.toReversed().sort((one, other) => isLast(one) - isLast(other))) {
      if (excess <= 0 || (payment.way === 'deposit' && !at.closed)) continue
      const part = Math.min(excess, payment.left)
      payment.left -= part
      excess -= part
      if (payment.way === 'card') at.card += part
    }
  }

  function close() {
    const last = bill('money')
    const left = last.cost - received()
    if (left > 0) at.payments.push({ way: 'let go', left })
    keep(last)
    dropCoupons()
    at.closed = true
    giveBack()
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
   * Money has come for what the guest was shown. What was ordered or chosen since has no part in it; but a coupon finds nothing
   * else to pay, and then its money comes back.
   */
  function payFor(asked: Reckoned) {
    const lines = asked.dishes.filter(({ paid }) => !paid)
    const isThere = lines.every(({ id }) => unpaid().some((line) => line.id === id))
    const isOffered = [...asked.off].every(([offer, part]) => !part || at.offers.includes(offer))
    if (!lines.length || !isThere || !isOffered) return
    const isLate = at.offers.some((offer) => !isKept(offer) && !asked.known.includes(offer))
    keep(isLate && unpaid().length === lines.length ? bill('money') : asked)
  }

  function pay(sum: number, asked: Reckoned, closes: boolean) {
    at.payments.push({ way: 'money', left: sum })
    payFor(asked)
    // Guests without a dish, whose money goes back, have their table still.
    const isMeal = at.lines.length + at.gifts > 0 || at.payments.some(({ way, left }) => way === 'deposit' && left)
    if (closes && !due('money') && isMeal) close()
    else follow()
  }

  /** What comes of any change: guests who pay first wait for nothing that is paid or covered, and owe nothing then. */
  function follow() {
    const isCovered = () => surely().cost <= received()
    if (paysFirst && !at.closed && unpaid().length && isCovered()) keep(surely())
    giveBack()
    const isLeft = received() > surely().cost
    if (paysFirst && !at.closed && isCovered() && !isLeft && at.lines.length + at.gifts) close()
  }

  function payByCard(sum: number) {
    const last = bill(open('card') <= at.card ? 'card' : 'money')
    at.card -= sum
    at.payments.push({ way: 'card', left: sum })
    if (last.cost > received()) return
    keep(last)
    follow()
  }

  /** A dish leaves the bill. Tells what that falls by, but for the last fen that nobody had paid. */
  function remove(id: number, isGift: boolean) {
    const asked = () => bill('money').cost - letGo()
    const before = asked()
    const { cart, paid } = at.lines.find((line) => line.id === id)!
    if (cart && paid) at.carts.add(cart)
    at.lines = at.lines.filter((line) => line.id !== id)
    if (isGift) at.gifts++
    follow()
    return Math.max(before - asked(), 0)
  }

  return { at, bill, due, isLittle, received, unpaid, pay, payFor, payByCard, follow, close, remove, refuse }
}
