import { computed, reactive, shallowRef } from 'vue'
import type { UserInfo } from '../../contract/session.ts'
import type { NetworkStatus } from '../bridge/network.ts'
import type { SystemInfo } from '../bridge/system.ts'

/** Heights of the bars that every page draws, in px. */
const globalStyle = { navBarHeight: 48, bottomButtonHeight: 60 }

const emptyFile = () => ({ id: '', education: [], work: [], family: [], emergency: [] })

/** The nested records of a staff file, filled page by page. */
export interface StaffFile {
  id: string
  education: object[]
  work: object[]
  family: object[]
  emergency: object[]
}

/** The device, the network, who is logged in, and the staff file being filled in. */
export function sessionState() {
  const systemInfo = shallowRef<Partial<SystemInfo>>({})
  const networkStatus = shallowRef<NetworkStatus>({})
  /** Empty while nobody has entered a store. */
  const userInfo = shallowRef<Partial<UserInfo>>({})
  const currentEdit = reactive<StaffFile>(emptyFile())

  const statusBarHeight = computed(() => systemInfo.value.statusBarHeight ?? 0)
  const navBarWithStatusBarHeight = computed(() => statusBarHeight.value + globalStyle.navBarHeight)
  const minScrollHeight = computed(
    () => `calc(100vh - ${navBarWithStatusBarHeight.value + globalStyle.bottomButtonHeight}px)`,
  )

  return {
    systemInfo,
    networkStatus,
    userInfo,
    currentEdit,
    globalStyle,
    statusBarHeight,
    navBarWithStatusBarHeight,
    minScrollHeight,
    currentNetwork: computed(() => networkStatus.value),
    setSystemInfo: (info: SystemInfo) => void (systemInfo.value = info),
    setUserInfo: (user: Partial<UserInfo>) => void (userInfo.value = user),
    setNetworkStatus: (status: NetworkStatus) => void (networkStatus.value = status),
    /** An empty list changes nothing. */
    setCurrentUserInfo({ type, info }: { type: Exclude<keyof StaffFile, 'id'>; info: object[] }) {
      if (info?.length) currentEdit[type] = info
    },
    /** A page that begins a staff file starts from an empty one, not from the last person's. */
    startStaffFile: (file: Partial<StaffFile> = {}) => void Object.assign(currentEdit, emptyFile(), file),
  }
}
