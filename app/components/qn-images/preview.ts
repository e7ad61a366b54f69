import { coverPage } from '#app/bridge/cover.ts'

interface PreviewOptions {
  /** Index of the picture to start with */
  current?: number
  indicator?: boolean
  loop?: boolean
}

/** Shows pictures full screen, to swipe through and zoom into. */
export async function previewImages(
  images: string[],
  { current = 0, indicator = true, loop = false }: PreviewOptions = {},
) {
  const { showImagePreview } = await import('#app/bridge/vant.ts')
  const preview = showImagePreview({
    images,
    startPosition: current,
    showIndex: indicator,
    loop,
    closeable: true,
    onClose: () => uncover(),
  })
  const uncover = coverPage(() => preview?.close())
}
