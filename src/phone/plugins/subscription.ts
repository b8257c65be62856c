/** Ends what a call of the app started. */
export type Stop = () => void

/**
 * The end of a plugin's subscription, at once: the plugin makes the subscription a little later, and one that was ended
 * before is removed as soon as it stands. A plugin that cannot subscribe never calls the listener; nothing else follows.
 */
export function stopWhenMade(handle: Promise<{ remove(): Promise<void> }>): Stop {
  handle.catch(() => {})
  return () => {
    handle.then((made) => made.remove()).catch(() => {})
  }
}
