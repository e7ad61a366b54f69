import { openForResult } from '#app/router/stack.ts'
import { toast } from '#app/utils/toast.ts'

/** Opens a page that fills in a part of this form. Whoever comes back from its "保存" has still to save all of it. */
export async function openPart<Part>(...page: Parameters<typeof openForResult>) {
  const part = await openForResult<Part>(...page)
  if (part) toast('点“保存”后生效')
  return part
}
