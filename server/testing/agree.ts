/** The shop tells the guest what they have reckoned themselves. */
export function agree(what: string, shop: unknown, paper: unknown) {
  const [told, reckoned] = [JSON.stringify(shop), JSON.stringify(paper)]
  if (told !== reckoned) throw new Error(`${what}\n  the shop says ${told}\n  on paper it is ${reckoned}`)
}
