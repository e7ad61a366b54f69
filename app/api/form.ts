/** The numbers of what was sent for one wish and never answered, by path */
export type Sent = Map<string, string>

let current: Sent | undefined
export const sentByForm = () => current

/**
 * What a form sends while it is open is one wish, however late it is sent again, and whatever was changed in between: until
 * an answer comes it keeps its number. The server then says that the first one was saved. Holds for the calls that the
 * work makes before it waits for anything.
 */
export function sendAs<Result>(sent: Sent, work: () => Result) {
  current = sent
  try {
    return work()
  } finally {
    current = undefined
  }
}
