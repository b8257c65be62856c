// Listens for presses anywhere on the page, because a page can't play sound before the first press.

/** Browsers count a touch only when the finger is lifted, but a mouse or a key at once. */
const PRESSES = ['pointerdown', 'pointerup', 'keydown'] as const

/**
 * Calls the task at each of these events until the returned function is called. With `once`, each kind of event calls
 * the task only once.
 */
export function onPress(task: () => void, once = false): () => void {
  for (const press of PRESSES) window.addEventListener(press, task, { capture: true, once })
  return () => {
    for (const press of PRESSES) window.removeEventListener(press, task, { capture: true })
  }
}
