interface Bridge {
  androidBridge?: unknown
  webkit?: { messageHandlers?: { bridge?: unknown } }
}

/** Where the app runs. On phones, the native app adds its bridge to the page before any script runs. */
export const platform: 'android' | 'ios' | 'browser' = (() => {
  const page: Bridge = globalThis as Bridge
  if (page.androidBridge) return 'android'
  return page.webkit?.messageHandlers?.bridge ? 'ios' : 'browser'
})()

export const onPhone: boolean = platform !== 'browser'
