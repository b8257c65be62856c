/** Ends a subscription. */
export type Stop = () => void

/**
 * Returns at once a function that ends a plugin's subscription. If you call that before the plugin has made the
 * subscription, it ends as soon as it exists. If the plugin can't subscribe, the listener is simply never called.
 */
export function stopWhenMade(handle: Promise<{ remove(): Promise<void> }>): Stop {
  handle.catch(() => {})
  return () => {
    handle.then((made) => made.remove()).catch(() => {})
  }
}
