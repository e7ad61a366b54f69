import { coverPage } from '#app/bridge/cover.ts'
import { fetchCover } from '#app/bridge/fetching.ts'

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
  const vant = await fetchCover(() => import('#app/bridge/vant.ts'))
  if (!vant) return
  const preview = vant.showImagePreview({
    images,
    startPosition: current,
    showIndex: indicator,
    loop,
    closeable: true,
    onClose: () => uncover(),
  })
  const uncover = coverPage(() => preview?.close())
}
