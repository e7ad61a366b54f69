import { computed, inject, nextTick, onScopeDispose, shallowRef, watch, type Ref } from 'vue'
import { addPanel, openPanels, pageKey, top } from './layers.ts'

/**
 * Lays something over the page, which the phone's own back closes before the page itself. Returns what closes it from
 * within; `closed` runs either way. Then the keyboard is back on the button that led here.
 */
export function coverPage(closed: () => void) {
  const opener = document.activeElement
  return addPanel(() => {
    closed()
    void nextTick(() => {
      const isButton = opener instanceof HTMLElement && opener.matches('button, a, [role=button]')
      if (isButton && !holdsKeyboard()) opener.focus({ preventScroll: true })
    })
  })
}

/** Something that can be typed into or pressed has the keyboard. */
export const holdsKeyboard = () => document.activeElement?.matches('body, [inert] *, [inert]') === false

/**
 * A panel of this page, as long as it is shown: the phone's back closes it. Returns what draws it over the whole page,
 * whatever it belongs to, and keeps the keyboard in the panel that lies on top: `<van-popup v-bind="cover">`.
 */
export function coverWhile(shown: Ref<boolean>, close: () => void = () => (shown.value = false)) {
  const page = inject(pageKey, undefined)
  const id = shallowRef<string>()
  let uncover = () => {}
  // The one on top; whatever opens it may have put the keyboard into one of its fields already.
  const takeKeyboard = () => {
    if (holdsKeyboard()) return
    // It still lies beyond the screen's edge, and the browser would scroll there.
    page?.panels.querySelector<HTMLElement>('[role=dialog]:not([inert])')?.focus({ preventScroll: true })
  }
  watch(
    // What opens while the page lies under another one waits there.
    () => shown.value && top.value === page,
    (open) => {
      if (!open) return uncover()
      uncover = coverPage(() => void (shown.value && close()))
      id.value = openPanels.value.at(-1)
      void nextTick(takeKeyboard)
    },
    { immediate: true },
  )
  onScopeDispose(() => uncover())
  return computed(() => ({
    teleport: page?.panels,
    inert: !shown.value || openPanels.value.at(-1) !== id.value,
    // The shade beside it only takes taps.
    tabindex: '0',
    overlayProps: { role: 'presentation', tabindex: -1 } as object,
  }))
}
