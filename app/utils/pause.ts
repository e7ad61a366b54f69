export const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

/** Until the phone has drawn what has just changed: a tap is felt first, and then come its consequences. */
export const painted = () => new Promise<void>((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
