// Whoever writes Japanese or Chinese picks each word with Enter, Escape and the arrows. Those keys belong to the input method.

/** What browsers give as the `keyCode` of every key that an input method takes for itself. */
const TAKEN = 229

/**
 * From now on, nothing on the page hears a key that an input method has taken: Enter sends nothing while somebody picks a word.
 * `isComposing` would not do: it is also true for an Enter that a phone's keyboard means for the page, and false for Safari's last one.
 */
export function leaveKeysToInputMethod(): void {
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.keyCode === TAKEN) event.stopPropagation()
  }
  addEventListener('keydown', onKeyDown, true)
}
