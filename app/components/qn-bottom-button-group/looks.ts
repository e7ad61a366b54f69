/** What the buttons of a bar usually look like: `[{ title: '取消', ...plain }, { title: '保存', ...main }]`. */
export const main = { backgroundColor: 'var(--primary)', titleColor: 'var(--on-primary)' }
export const plain = { titleColor: 'var(--primary-text)', border: 'var(--primary)' }
export const danger = { titleColor: 'var(--danger-text)', border: 'var(--danger)' }

/** Two buttons that only stand there: `:buttons="pair('拒绝', '同意')"`. */
export const pair = (other: string, first: string) => [
  { title: other, ...plain },
  { title: first, ...main },
]
