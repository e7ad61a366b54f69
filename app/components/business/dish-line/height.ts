import { textUnit } from '#app/components/lengths.ts'

/** rpx of a dish in the menu, with the room below it: a name that doesn't fit beside the picture takes a second line. */
export function dishHeight() {
  const signs = (13.8 * document.body.clientWidth) / 750 / textUnit()
  return ({ name }: { name: string }) => (name.length > signs ? 181 : 142)
}
