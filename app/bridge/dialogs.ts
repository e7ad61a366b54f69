/**
 * Short messages, questions and the loading mark. What draws them comes after the first page, so that it does not
 * stand before it.
 */
const vant = () => import('./vant.ts')

/** Fetched while there is a network: the first message may be that there is none. */
export const fetchDialogs = () => void vant().catch(() => {})

let loading = false

interface ToastOptions {
  icon?: 'success' | 'fail'
  /** ms */
  duration?: number
  position?: 'top' | 'middle' | 'bottom'
}

export async function showToast(message: string, { icon, ...options }: ToastOptions = {}) {
  // It takes the loading mark's place, and must not vanish with it.
  loading = false
  const { showToast } = await vant()
  showToast({ message, type: icon ?? 'text', wordBreak: 'break-word', ...options })
}

/** Asks before something that cannot be undone: `if (await confirm('是否要关闭桌台')) …` */
export async function confirm(message: string, { title = '提示', confirmText = '确定', cancelText = '取消' } = {}) {
  const { showConfirmDialog } = await vant()
  return showConfirmDialog({ title, message, confirmButtonText: confirmText, cancelButtonText: cancelText }).then(
    () => true,
    () => false,
  )
}

/** Tells something that has to be read before going on. */
export async function alert(message: string, title = '') {
  const { showDialog } = await vant()
  await showDialog({ title, message, confirmButtonText: '确定' })
}

export async function showLoading(message = '加载中') {
  loading = true
  const { showLoadingToast } = await vant()
  if (loading) showLoadingToast({ message, duration: 0, forbidClick: true })
}

export async function hideLoading() {
  if (!loading) return
  loading = false
  const { closeToast } = await vant()
  closeToast()
}

/** Shows the loading mark until the answer is there: `const reply = await withLoading(reqX())`. */
export function withLoading<Reply>(answer: Promise<Reply>, message?: string) {
  void showLoading(message)
  return answer.finally(hideLoading)
}
