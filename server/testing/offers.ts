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

export interface OfferOnBill extends Offer {
  paid: boolean
  round: number
  /** Once it was paid with: what it took off then */
  took?: number
  /** A manager refused that it takes more */
  refused?: boolean
}

export interface Line {
  id: number
  dish: Dish
  num: number
  cart?: string
  /** The kitchen has it */
  placed?: boolean
  /** Where guests pay first: the payment that it was a part of */
  round: number
  /** What it cost, and whether members had it cheaper then */
  paid?: { cost: number; cheap: boolean }
}

export const yuan = (fen: number) => fen / 100
export const sumOf = (amounts: Iterable<number>) => [...amounts].reduce((sum, amount) => sum + amount, 0)
export const times = (price: number, num: number) => Math.round((price * Math.round(num * 100)) / 100)
export const isCoupon = ({ kind }: Offer) => kind !== 'recharge'

interface Prices {
  priceOf(dish: Dish): number
  forMembers: boolean
  /** Coupons wait for a manager */
  waits: boolean
  /** Member prices and coupons go together */
  combines: boolean
}

/** What each offer takes off these dishes at these prices: dishes first, then recharges, then amounts. */
export function reckon(lines: Line[], offers: OfferOnBill[], { priceOf, forMembers, waits, combines }: Prices) {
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
