import { computed, onScopeDispose, watch, type Ref } from 'vue'
import { useInFront, useSeen } from '../router/stack.ts'

export interface Asking {
  /** What the question depends on. When it changes, the old answer goes at once: it would stand under a wrong header. */
  of?: () => unknown
  /** For a panel that shows the answer: asks each time that it opens, and not before. */
  panel?: Ref<boolean>
  /** The question starts something. It isn't asked again by itself. */
  once?: boolean
}

interface Work {
  ask(): unknown
  /** Something else is asked about from now on, or the panel has opened anew. */
  forget?(): void
}

/**
 * When a record or a list is asked for again, and which answer is too old. `ask` runs whenever the page is seen again,
 * or asks about something else; under other pages it waits until it is seen.
 */
export function useAsking({ of, panel, once }: Asking, { ask, forget }: Work) {
  const isInFront = useInFront()
  const isOpen = () => panel?.value ?? true
  const subject = computed(() => of?.())
  watch([subject, isOpen, once ? () => 0 : useSeen()], ([about, open], [before, wasOpen]) => {
    if (about !== before || !wasOpen) forget?.()
    if (open && isInFront()) ask()
  })

  let latest = 0
  /** From here on no older answer counts. Tells of the one to this question whether it still does. */
  function newQuestion() {
    const question = ++latest
    return () => question === latest
  }
  onScopeDispose(newQuestion)
  return { newQuestion, isOpen, isSeen: () => isOpen() && isInFront() }
}
