/** px: enough for a phone's whole width at its sharpest */
export const longestSide = 1440

/** The picture as the shop keeps it: a camera's ten megabytes would take minutes on a slow network. */
export async function shrink(file: File) {
  // What can't be read goes as it is, and the server says so.
  const picture = await createImageBitmap(file).catch(() => undefined)
  if (!picture) return file
  const { width, height } = picture
  const scale = longestSide / Math.max(width, height)
  if (scale >= 1) return file
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(Math.round(width * scale), 1)
  canvas.height = Math.max(Math.round(height * scale), 1)
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height)
  picture.close()
  return (await drawnFile(canvas, file)) ?? file
}

/** What was drawn from a picture, under its name. */
export async function drawnFile(canvas: HTMLCanvasElement, { name, type: from }: File) {
  const type = from === 'image/png' ? 'image/png' : 'image/jpeg'
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, 0.9))
  return blob ? new File([blob], name, { type }) : undefined
}
