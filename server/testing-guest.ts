/** A dish as the menu has it, in fen: for everybody, and for members. */
export interface Dish {
  id: number
  name: string
  price: number
  member: number
  /** Nothing makes it cheaper but a coupon that names it */
  firm?: boolean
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
}

interface Line {
  id: number
  dish: Dish
  num: number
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

/** Coupons may take so much off together before a manager is asked. */
export const limit = 60_00

/**
 * A guest who reckons along on paper: what the meal costs, what comes back, and what is left on the card. It holds to what
 * people are told of prices and offers, and asks the shop for nothing.
 */
export function guest({ paysFirst, pricesForAll, combines }: House) {
  const at = {
    lines: [] as Line[],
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
  function reckon(lines: Line[], offers: OfferOnBill[], priceOf: (dish: Dish) => number, forMembers: boolean) {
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
      const { kind, paid, round, from = 0, sum = 0, share } = offer
      if (!paid && ordinary < from) continue
      const reached = dishes.filter(
        (line) => line.round === round && offer.reaches(line.dish) && (kind === 'recharge' || combines || !line.cheap),
      )
      const [dearest] = reached.filter(({ portions }) => portions).sort((one, other) => other.portion - one.portion)
      if (kind === 'dish' && dearest) dearest.portions--
      const part = share ? Math.round((sumOf(reached.map(({ left }) => left)) * share) / 100) : sum
      const most = kind === 'dish' ? (dearest?.portion ?? 0) : Math.min(part, sum)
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

  /** The cheapest way to pay these dishes. Coupons that are worth much wait for a manager, all together. */
  function bill(way: Way, lines = at.lines) {
    const byCard = way === 'card' && at.card > 0
    const rate = Math.min(100, ...at.discounts)
    const best = (offers: OfferOnBill[]) => {
      const ways = [reckon(lines, offers, ({ price }) => price, false)]
      if (at.isMember && byCard && rate < 100)
        ways.unshift(
          reckon(lines, offers, ({ price, firm }) => (firm ? price : Math.round((price * rate) / 100)), true),
        )
      if (at.isMember && (byCard || pricesForAll)) ways.unshift(reckon(lines, offers, ({ member }) => member, true))
      const least = Math.min(...ways.map(({ cost }) => cost))
      return ways.find(({ cost }) => cost === least)!
    }
    const all = best(at.offers)
    const worth = sumOf([...all.off].map(([offer, part]) => (isCoupon(offer) ? part : 0)))
    const isKept = (offer: OfferOnBill) => offer.paid || !isCoupon(offer)
    const waits = worth > Math.max(limit, at.agreed) && !at.offers.every(isKept)
    return { ...(waits ? best(at.offers.filter(isKept)) : all), worth, waits }
  }

  const received = () => sumOf(at.payments.map(({ left }) => left))
  const unpaid = () => at.lines.filter(({ paid }) => !paid)
  const open = (way: Way) => Math.max(bill(way).cost - received(), 0)
  /** A card that can't pay all of it pays a part at ordinary prices. */
  const due = (way: Way) => (way === 'card' && open(way) > at.card ? open('money') : open(way))

  /** These dishes are paid for, at the prices and with the offers of this bill. */
  function keep({ dishes, off }: ReturnType<typeof bill>, lines = unpaid()) {
    const cheap = dishes.some(({ paid, cost, dish, num }) => !paid && cost < times(dish.price, num))
    const round = paysFirst ? ++at.rounds : 0
    for (const line of lines) {
      line.paid = { cost: dishes.find(({ id }) => id === line.id)!.cost, cheap }
      line.round = round
    }
    for (const [offer, part] of off) if (part && !offer.paid) Object.assign(offer, { paid: true, round })
  }

  /** What was paid beyond the price goes back, the latest first; a deposit stays until the end. */
  function giveBack() {
    const { off, cost } = bill('money')
    at.offers = at.offers.filter((offer) => !offer.paid || !isCoupon(offer) || off.get(offer))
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
  const dropCoupons = () => void (at.offers = at.offers.filter((offer) => offer.paid || !isCoupon(offer)))

  /** Money has come that these dishes were to be paid with. What was ordered since has no part in it. */
  function payFor(lines: Line[]) {
    const asked = bill(
      'money',
      at.lines.filter((line) => line.paid || lines.includes(line)),
    )
    if (lines.length && lines.every((line) => unpaid().includes(line)) && asked.cost <= received()) keep(asked, lines)
  }

  function pay(sum: number, lines: Line[], closes: boolean) {
    at.payments.push({ way: 'money', left: sum })
    payFor(lines)
    giveBack()
    if (closes && !due('money')) close()
  }

  /** Where guests pay first, what costs them nothing is theirs at once. */
  function cover() {
    if (!paysFirst || due('money')) return
    if (received() > bill('money').cost) keep(bill('money'))
    else close()
  }

  function payByCard(sum: number) {
    const last = bill(open('card') <= at.card ? 'card' : 'money')
    at.card -= sum
    at.payments.push({ way: 'card', left: sum })
    if (last.cost > received()) return
    keep(last)
    if (paysFirst) close()
  }

  /** A dish leaves the bill. Tells what that falls by, but for the last fen that nobody had paid. */
  function remove(id: number, isGift: boolean) {
    const asked = () =>
      bill('money').cost - sumOf(at.payments.filter(({ way }) => way === 'let go').map(({ left }) => left))
    const before = asked()
    at.lines = at.lines.filter((line) => line.id !== id)
    if (isGift) at.gifts++
    giveBack()
    return before - asked()
  }

  return { at, bill, due, received, unpaid, pay, payFor, payByCard, cover, close, remove, dropCoupons }
}
