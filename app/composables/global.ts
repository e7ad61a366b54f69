/*
 * Gives templates their shared members through a Vue plugin and registers the directive that takes
 * out elements by the user's rights. The user members are getters, so the store is asked when a
 * template reads them, not when the plugin is installed. The interface below is what type-checks
 * templates, so it has to change together with `members`.
 */
import type { Directive, Plugin } from 'vue'
import type { UserInfo } from '#contract/session.ts'
import { hideLoading, showLoading } from '../bridge/dialogs.ts'
import { emit } from '../bridge/events.ts'
import { getSystemInfo } from '../bridge/system.ts'
import { CDN_URL } from '../config.ts'
import { push, redirect } from '../router/stack.ts'
import { useStore } from '../store/index.ts'

const $utils = {
  getSystemInfo: async () => getSystemInfo(),
  showLoading,
  hideLoading,
  showGlobalLoading: (title?: string) => emit('global-loading-start', { title }),
  hideGlobalLoading: (title?: string, status = 'success') => emit('global-loading-end', { title, status }),
}

/** `v-permission="['dishes', 'stock']"`: the element stays only for those who have one of these rights. */
const permission: Directive<HTMLElement, string[]> = {
  // With `['dishes', 'stock']` and access `{ dishes: 0, stock: 1 }` the element stays, since one
  // right above 0 is enough. A right that is not listed counts as 0, and an empty or absent list
  // removes the element.
  mounted(element, { value }) {
    const access = useStore().userInfo.access ?? {}
    if (!value?.some((key) => (access[key] ?? 0) > 0)) element.remove()
  },
}

declare module '@vue/runtime-core' {
  /** What every template knows without asking: who is logged in, and the way to other pages. */
  interface ComponentCustomProperties {
    CDN_URL: string
    $utils: typeof $utils
    readonly _userInfo: Partial<UserInfo>
    readonly _level: UserInfo['level'] | undefined
    readonly _permission: UserInfo['access'] | undefined
    readonly _department: UserInfo['department'] | undefined
    mJumpTo: typeof push
    mixinJumpNavigateTo: typeof push
    mixinJumpRedirectTo: typeof redirect
  }
}

export const shell: Plugin = (app) => {
  const members = {
    CDN_URL,
    $utils,
    mJumpTo: push,
    mixinJumpNavigateTo: push,
    mixinJumpRedirectTo: redirect,
    get _userInfo() {
      return useStore().userInfo
    },
    get _level() {
      return useStore().userInfo.level
    },
    get _permission() {
      return useStore().userInfo.access
    },
    get _department() {
      return useStore().userInfo.department
    },
  }
  // `Object.assign` would read each getter once and store its result; descriptors carry the
  // getters over as such.
  Object.defineProperties(app.config.globalProperties, Object.getOwnPropertyDescriptors(members))
  app.directive('permission', permission)
}
