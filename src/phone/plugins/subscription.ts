/** Ends a subscription. */
export type Stop = () => void

/**
 * Returns a function that ends a plugin's subscription. You can call that function before the plugin has made the
 * subscription. If the plugin can't subscribe, the listener is simply never called.
 */
export function stopWhenMade(handle: Promise<{ remove(): Promise<void> }>): Stop {
  handle.catch(() => {})
  return () => {
    handle.then((made) => made.remove()).catch(() => {})
  }
}
