// People who write Japanese or Chinese pick each word with Enter, Escape and the arrows. The page must not react to
// those presses.

/** What browsers give as the `keyCode` of every key that an input method takes for itself. */
const TAKEN = 229

/**
 * From now on, nothing on the page hears a key that an input method has taken: Enter sends nothing while somebody picks
 * a word. `isComposing` is not enough to tell. It is also true for an Enter that a phone's keyboard means for the page,
 * and in Safari, it is false for the Enter that ends a word.
 */
export function leaveKeysToInputMethod(): void {
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.keyCode === TAKEN) event.stopPropagation()
  }
  addEventListener('keydown', onKeyDown, true)
}
