import type { CSSProperties } from 'vue'

/** Where something stands on the screen; `element.getBoundingClientRect()` gives it. */
export interface Anchor {
  left: number
  top: number
  width?: number
  height?: number
}

/** Where a floating panel opens, seen from what was tapped. */
export const places = {
  /** Just below it, and as wide. */
  below: ({ left, top, width = 0, height = 0 }) => ({
    left: `${left}px`,
    top: `calc(${top + height}px + 10 * var(--rpx))`,
    width: `${width}px`,
  }),
  /** Under its line, a little to the left. */
  beside: ({ left, top }) => ({
    left: left <= 0 ? `${left + 10}px` : `calc(${left}px - 10 * var(--rpx))`,
    top: `calc(${top}px + 80 * var(--rpx))`,
  }),
} satisfies Record<string, (anchor: Anchor) => CSSProperties>
