// A page may sound only after a press, so sound begins with one, wherever it lands.

/** A finger counts as a press only when it leaves the glass; a mouse and a key count at once. */
const PRESSES = ['pointerdown', 'pointerup', 'keydown'] as const

/** Calls the task at each press and key, or at the first of each, until the returned function is called. */
export function onPress(task: () => void, once = false): () => void {
  for (const press of PRESSES) window.addEventListener(press, task, { capture: true, once })
  return () => {
    for (const press of PRESSES) window.removeEventListener(press, task, { capture: true })
  }
}
