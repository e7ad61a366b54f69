import type { Page } from 'playwright-core'

/** A cheap phone on the shop's crowded wireless network. */
export async function slowDown(page: Page, { network = true } = {}) {
  const device = await page.context().newCDPSession(page)
  await device.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  if (network)
    await device.send('Network.emulateNetworkConditions', {
      offline: false,
      latency: 40,
      downloadThroughput: (8 * 1024 * 1024) / 8,
      uploadThroughput: (4 * 1024 * 1024) / 8,
    })
  return device
}

export const median = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)]!
