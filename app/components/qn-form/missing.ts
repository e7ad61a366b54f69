import { toldLast } from '#app/bridge/dialogs.ts'
import { listen } from '#app/bridge/events.ts'

/** What a row shows as long as nothing was typed, chosen or uploaded. */
const nothing = [
  ':placeholder-shown',
  '.empty',
  '.options:not(:has([aria-checked="true"]))',
  '.pictures:not(:has(.van-uploader__preview))',
].join()

/** Rows of forms, and what is chosen outside of them */
const asking = ['.row:has(label)', '.van-field:has(label)', '.choice-chips[aria-label]', '.list-row:has(.empty)'].join()

const isMissing = (row: Element) => row.querySelector('.star') !== null && row.querySelector(nothing) !== null

const nameOf = (row: Element) =>
  row.getAttribute('aria-label') ?? row.querySelector('label')?.lastChild?.textContent?.trim() ?? ''

/**
 * The row that the refusal is about, by the longest name in it; else the first with a star that holds nothing, or that
 * offers a choice not made yet.
 */
function findRow(rows: Element[], refusal: string) {
  const named = rows.filter((row) => nameOf(row) && refusal.includes(nameOf(row)))
  return (
    named.sort((one, other) => nameOf(other).length - nameOf(one).length)[0] ??
    rows.find(isMissing) ??
    rows.find((row) => row.matches('.list-row'))
  )
}

/** After a refused save, in the sheet or page that lies on top: what is covered is inert. */
function leadToMissing() {
  const rows = [...document.querySelectorAll(asking)]
  const row = findRow(
    rows.filter((row) => !row.closest('[inert]') && row.getClientRects().length > 0),
    toldLast(),
  )
  row?.scrollIntoView({ block: 'center', behavior: 'smooth' })
  row?.querySelector<HTMLElement>('input, textarea, button, [tabindex]')?.focus({ preventScroll: true })
}

listen('refused', leadToMissing)
