import { computed, shallowRef } from 'vue'
import type { NetworkStatus } from '../bridge/network.ts'
import type { SystemInfo } from '../bridge/system.ts'

/** Heights of the bars that every page draws, in px. */
const globalStyle = { navBarHeight: 48, bottomButtonHeight: 60 }

/** The phone, its network, and the room that its bars leave to a page. */
export function deviceState() {
  const systemInfo = shallowRef<Partial<SystemInfo>>({})
  const networkStatus = shallowRef<NetworkStatus>({})

  const statusBarHeight = computed(() => systemInfo.value.statusBarHeight ?? 0)
  const navBarWithStatusBarHeight = computed(() => statusBarHeight.value + globalStyle.navBarHeight)
  const minScrollHeight = computed(
    () => `calc(100 * var(--dvh) - ${navBarWithStatusBarHeight.value + globalStyle.bottomButtonHeight}px)`,
  )

  return {
    systemInfo,
    networkStatus,
    globalStyle,
    statusBarHeight,
    navBarWithStatusBarHeight,
    minScrollHeight,
    currentNetwork: computed(() => networkStatus.value),
    setSystemInfo: (info: SystemInfo) => void (systemInfo.value = info),
    setNetworkStatus: (status: NetworkStatus) => void (networkStatus.value = status),
  }
}
