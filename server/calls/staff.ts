/*
 * Answers the calls about a store's people: their list, their files, their jobs and the tables
 * they serve. The plain paths and those under manager/ share one handler for reading, while
 * changes ask for a right of their own. A change of file first prepares the password and then
 * saves, and a dismissal or a new job runs inside sharesToRenew, whose result joins the reply.
 */
import type { staff } from '#contract/staff.ts'
import { allow, saves, type Handlers } from '../call.ts'
import { pageOf, type Paging } from '../shop/paging.ts'
import { sharesToRenew } from '../shop/pay/shares.ts'
import { ensureLong, hashPassword } from '../shop/passwords.ts'
import { colleagues, fileForm, fileOf, saveFile } from '../shop/people/files.ts'
import { dismiss, hire } from '../shop/people/hiring.ts'
import { jobForm, saveJob } from '../shop/people/job-form.ts'
import { serveTables, tablesForm, tablesServedBy } from '../shop/people/served-tables.ts'
import type { StaffFilter } from '../shop/people/staff.ts'
import { sentence } from '../shop/said.ts'

// Whoever manages asks under another path, and reads the same.
const people = allow('position', (body: StaffFilter & Paging, shop) => {
  const all = colleagues(shop, body)
  // The filter comes before the paging, so the total counts matches only. With nopage the answer
  // is a bare list, otherwise a page object: 16 people give a page 2 of 2.
  return body.nopage ? all : pageOf(all, body)
})
const file = allow('staff', ({ id }: { id: number }, shop) => fileOf(shop, id))

export const staffCalls: Handlers<typeof staff> = {
  'account/index/': people,
  'manager/account/index/': people,
  'account/view/': file,
  'manager/account/view/': file,

  'manager/account/handle/': saves(
    fileForm,
    allow(
      'edit staff',
      async ({ pwd }) => {
        // No password sent means '' is passed on in place of a hash; hashing an empty text would
        // make it look like a new password.
        if (!pwd) return ''
        ensureLong(pwd)
        return hashPassword(pwd)
      },
      ({ id, pwd: _, ...form }, shop, password) => {
        // Without an id this is a new person, and hire words the reply itself. The plain pwd was
        // taken out of form above, so only its hash goes further.
        if (!id) return hire(shop, form, password)
        saveFile(shop, id, form, password)
        return '保存成功'
      },
    ),
  ),
  'manager/account/del/': allow('delete staff', ({ id }, shop) => {
    // The dismissal goes in as a function, so sharesToRenew decides when it runs.
    const renewal = sharesToRenew(shop, id, () => dismiss(shop, id))
    return sentence('删除成功', renewal)
  }),

  'manager/account/charge/': saves(
    jobForm,
    allow('edit staff', (job, shop) => {
      // sharesToRenew returns the renewal, so what saveJob has to say gets out through this
      // variable. It is filled only once the callback has run, which is why the sentence is put
      // together last.
      let paid = ''
      const renewal = sharesToRenew(shop, job.id, () => (paid = saveJob(shop, job)))
      return sentence('保存成功', paid, renewal)
    }),
  ),
  'manager/account/table/': allow('staff', ({ id }, shop) => tablesServedBy(shop, id)),
  'manager/account/allot': saves(
    tablesForm,
    allow('edit staff', ({ id, table }, shop) => {
      serveTables(shop, id, table)
      return '保存成功'
    }),
  ),
}
