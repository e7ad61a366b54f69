/*
 * Connects the calls about contests, duels and sales boards to the functions behind them. The
 * permission in allow is checked before a handler runs, and it splits the calls roughly in two:
 * staff may read, while making, pairing and deleting need the right to edit activities. Contests
 * are looked up by id within the shop passed in, and toReply shapes what findContest returns.
 */
import type { contests } from '#contract/contests.ts'
import { allow, saves, type Handlers } from '../call.ts'
import { findContest } from '../shop/contests/contests.ts'
import { pairUp, separate } from '../shop/contests/duels.ts'
import { endedContests, myContests, myResults, storeContests } from '../shop/contests/lists.ts'
import { contestForm, deleteContest, saveContest } from '../shop/contests/making.ts'
import { boardsOf, endBoards, makeBoards, salesOn } from '../shop/contests/sales-boards.ts'
import { boardView, duelOf, duelView, runningContests, toReply } from '../shop/contests/view.ts'
import { pageOf } from '../shop/paging.ts'
import { ensureMay, may } from '../shop/people/access.ts'

export const contestCalls: Handlers<typeof contests> = {
  'admin/incentive/index/': allow('manager', (asked, shop) => storeContests(shop, asked)),
  'incentive/': allow('staff', (asked, shop) => myContests(shop, asked)),
  'admin/incentive/list/': allow('staff', (asked, shop) => {
    // The permission on this call is only 'staff', so the real check is here. Managers pass at
    // once, and others need the right to ended boards. The result of ensureMay is not used, so it
    // has to throw to stop the call before the contests are read.
    if (!may(shop, 'manager')) ensureMay(shop, 'ended boards')
    return endedContests(shop, asked)
  }),
  'incentive/result/': allow('staff', (asked, shop) => myResults(shop, asked)),
  'admin/incentive/ranking/': allow('staff', (_body, shop) => runningContests(shop)),
  'admin/incentive/view/': allow('manager', ({ id }, shop) => toReply(findContest(shop, id))),
  'incentive/base/': allow('staff', ({ id }, shop) => toReply(findContest(shop, id))),
  'incentive/view/': allow('staff', ({ id }, shop) => boardView(shop, id)),
  'admin/incentive/handle/': saves(
    contestForm,
    allow('edit activities', (contest, shop) => saveContest(shop, contest).said),
  ),
  'admin/incentive/del/': allow('edit activities', ({ id }, shop) => {
    deleteContest(shop, id)
    return '删除成功'
  }),

  'incentive/pklist/': allow('staff', ({ id }, shop) => duelView(shop, id)),
  'incentive/pkview/': allow('staff', ({ id }, shop) => duelOf(shop, id)),
  'admin/incentive/pk/': allow('edit activities', ({ id, employee }, shop) => {
    // Nothing comes back from pairUp that is looked at, so a pairing that can't be made must
    // throw, or the caller would be told it succeeded.
    pairUp(shop, id, employee)
    return '分配成功'
  }),
  'admin/incentive/delpk/': allow('edit activities', ({ id }, shop) => {
    separate(shop, id)
    return '删除成功'
  }),

  'admin/sales/index/': allow('staff', ({ type, ...paging }, shop) => pageOf(boardsOf(shop, type), paging)),
  'admin/sales/bonus/': allow('edit activities', (boards, shop) => {
    makeBoards(shop, boards)
    return '创建成功'
  }),
  'admin/sales/disable/': allow('end sales boards', ({ id }, shop) => {
    endBoards(shop, id)
    return '下架成功'
  }),
  'admin/sales/list/': allow('all sales figures', ({ id, ...paging }, shop) => pageOf(salesOn(shop, id), paging)),
}
