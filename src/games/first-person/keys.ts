// The keyboard in a world: what each key is called, and whether a press is meant for the world.

type Press = Pick<KeyboardEvent, 'key' | 'code'>

/**
 * Names a key: "w", "1", "space", "arrowup". A sign, or a letter other than a to z, gets the name of the key in the
 * same place on an English keyboard.
 */
export function keyName({ key, code }: Press): string {
  if (key === ' ') return 'space'
  const name = key.toLowerCase()
  return name.length > 1 || /[a-z0-9]/.test(name) ? name : code.replace(/^(Key|Digit)/, '').toLowerCase()
}

/**
 * Whether the world has to ignore a key, because the user is typing, is in a dialog, gives the browser a command, or
 * presses a focused button or link with it.
 */
export function isTaken(event: KeyboardEvent): boolean {
  const { target, ctrlKey, metaKey, altKey } = event
  if (ctrlKey || metaKey || altKey) return true
  if (!(target instanceof HTMLElement)) return false
  if (target.isContentEditable || target.matches('input, textarea, select') || target.closest('dialog')) return true
  return /^(space|enter)$/.test(keyName(event)) && target.matches('button:focus-visible, a:focus-visible')
}

/** The open worlds. The one that was opened or clicked most recently is at the end. */
const worlds: HTMLElement[] = []
/** Whether the latest click was outside all worlds. Opening a world makes this false again. */
let isElsewhere = false

/**
 * Returns the window around a world, or the world itself if there is no window. A click on the title bar counts, too.
 */
const windowOf = (root: HTMLElement): Element => root.closest('[data-window]') ?? root

function hear({ target }: PointerEvent): void {
  const pressed = worlds.findLast((root) => target instanceof Node && windowOf(root).contains(target))
  isElsewhere = pressed === undefined
  if (pressed) worlds.push(...worlds.splice(worlds.indexOf(pressed), 1))
}

/**
 * Whether the keys go to this world, because it was opened or clicked most recently. After a click outside all worlds,
 * no world gets them.
 */
export const hasKeys = (root: HTMLElement): boolean => !isElsewhere && worlds.at(-1) === root

/**
 * Sends the keys that the user presses to this world, until another one is opened or clicked. Call the returned
 * function when the world closes.
 */
export function shareKeys(root: HTMLElement): () => void {
  if (worlds.length === 0) document.addEventListener('pointerdown', hear, { capture: true })
  worlds.push(root)
  isElsewhere = false
  return () => {
    worlds.splice(worlds.indexOf(root), 1)
    if (worlds.length === 0) document.removeEventListener('pointerdown', hear, { capture: true })
  }
}
