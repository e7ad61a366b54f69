interface Choice {
  /** How many pictures at most */
  count?: number
  /** Opens the camera instead of the album */
  camera?: boolean
}

/** Lets the user choose pictures, or take one; none when they think better of it. */
export function choosePictures({ count = 1, camera = false }: Choice = {}): Promise<File[]> {
  const input = document.createElement('input')
  input.type = 'file'
  // Naming the formats makes phones convert their own ones.
  input.accept = 'image/jpeg,image/png,image/webp,image/gif'
  input.multiple = count > 1
  input.hidden = true
  if (camera) input.capture = 'environment'
  document.body.append(input)
  return new Promise((resolve) => {
    const chosen = () => {
      resolve([...(input.files ?? [])].slice(0, count))
      input.remove()
    }
    input.addEventListener('change', chosen)
    input.addEventListener('cancel', chosen)
    input.click()
  })
}
