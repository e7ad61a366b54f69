import { toldLast } from '#app/bridge/dialogs.ts'
import { listen } from '#app/bridge/events.ts'

/** Rows of forms, and what is chosen outside of them. `:has()` would say it all, but phones before 2023 don't know it. */
const rowsOf = (page: Document) =>
  [...page.querySelectorAll('.row, .van-field, .list-row, :is(.choice-chips, .slots)[aria-label]')].filter(
    (row) => row.hasAttribute('aria-label') || row.querySelector(row.matches('.list-row') ? '.empty' : 'label'),
  )

/** Where nothing was chosen or uploaded */
const openPart = (row: Element) =>
  Object.entries({ '.options': '[aria-checked="true"]', '.pictures': '.van-uploader__preview' })
    .flatMap(([parts, held]) => [...row.querySelectorAll(parts)].filter((part) => !part.querySelector(held)))
    .at(0)

const isMissing = (row: Element) =>
  row.querySelector('.star') !== null && Boolean(row.querySelector(':placeholder-shown, .empty') ?? openPart(row))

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
  const rows = rowsOf(document)
  const row = findRow(
    rows.filter((row) => !row.closest('[inert]') && row.getClientRects().length > 0),
    toldLast(),
  )
  row?.scrollIntoView({ block: 'center', behavior: 'smooth' })
  const part = row && (openPart(row) ?? row)
  part?.querySelector<HTMLElement>('input, textarea, button, [tabindex]')?.focus({ preventScroll: true })
}

listen('refused', leadToMissing)
