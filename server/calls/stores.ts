/*
 * Answers the calls about stores and the groups of a chain, with separate rights for editing a
 * store, founding one and handling groups. Where allowIn is used it is told the body field 'id',
 * and the handler takes the store from shop. Saving a store and saving or deleting a group answer
 * with an empty text; founding answers with the new id.
 */
import type { stores } from '#contract/stores.ts'
import { allow, allowIn, saves, type Handlers } from '../call.ts'
import { deleteGroup, findGroup, groupsOf, saveGroup } from '../shop/places/groups.ts'
import { foundStore, managedStores, saveStore, storeOf } from '../shop/places/stores.ts'

export const storeCalls: Handlers<typeof stores> = {
  'manager/store/index/': allow('edit stores', (_body, shop) => managedStores(shop)),
  'admin/store/view/': allowIn('edit stores', (_body, shop) => storeOf(shop), 'id'),
  'manager/store/handle/': saves(
    storeOf,
    allowIn(
      'edit stores',
      (settings, shop) => {
        // The settings go on whole, and which store they belong to is told by shop alone.
        saveStore(shop, settings)
        return ''
      },
      'id',
    ),
  ),
  'admin/store/handle/': allow('owner', (settings, shop) => ({ id: foundStore(shop, settings) })),

  'admin/group/index/': allow('chain groups', (_body, shop) => ({ data: groupsOf(shop) })),
  'admin/group/handle/': saves(
    findGroup,
    allow('chain groups', ({ id, name }, shop) => {
      saveGroup(shop, id, name)
      return ''
    }),
  ),
  'admin/group/del/': allow('chain groups', ({ id }, shop) => {
    deleteGroup(shop, id)
    return ''
  }),
}
