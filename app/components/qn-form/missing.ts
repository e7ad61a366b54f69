import { listen } from '#app/bridge/events.ts'

/** What a row shows as long as nothing was typed, chosen or uploaded. */
const nothing = [
  ':placeholder-shown',
  '.empty',
  '.options:not(:has([aria-checked="true"]))',
  '.pictures:not(:has(.van-uploader__preview))',
].join()

const isMissing = (row: Element) => row.querySelector('.star') !== null && row.querySelector(nothing) !== null

/** After a refused save: the first row with a star that holds nothing, in the sheet or page that lies on top. */
function leadToMissing() {
  const forms = [...document.querySelectorAll('[data-route]:last-child .form')]
  const last = forms.findLast((form) => form.getClientRects().length > 0)
  const rows = last?.closest('.van-popup, [data-route]')!.querySelectorAll('.form .row') ?? []
  const row = [...rows].find(isMissing)
  row?.scrollIntoView({ block: 'center', behavior: 'smooth' })
  row?.querySelector<HTMLElement>('input, textarea, button')?.focus({ preventScroll: true })
}

listen('refused', leadToMissing)
