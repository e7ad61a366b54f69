/*
 * Words a member's last visit; `never` overrides whatever `days` holds.
 */
import type { LastVisit } from '#contract/members.ts'

export const lastVisit = ({ days, never }: LastVisit) => (never ? '未消费' : `${days}天前消费`)
