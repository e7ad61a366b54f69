import type { BarcodeDetector as Detector } from 'barcode-detector/ponyfill'

/** What customers and members show on their phones. */
const formats = ['qr_code', 'code_128'] as const

/** The browser's own reader where it has one, else ours, which comes with the app. */
export async function createDetector(): Promise<Detector> {
  const own = (globalThis as { BarcodeDetector?: typeof Detector }).BarcodeDetector
  const known = (await own?.getSupportedFormats().catch(() => [])) ?? []
  if (own && formats.every((format) => known.includes(format))) return new own({ formats: [...formats] })

  const [{ BarcodeDetector, prepareZXingModule }, { default: reader }] = await Promise.all([
    import('barcode-detector/ponyfill'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ])
  await prepareZXingModule({ overrides: { locateFile: () => reader }, fireImmediately: true })
  return new BarcodeDetector({ formats: [...formats] })
}
