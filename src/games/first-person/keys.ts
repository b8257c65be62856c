// The keyboard in a world: what each key is called, and whether a press is meant for the world.

type Press = Pick<KeyboardEvent, 'key' | 'code'>

/**
 * "w", "1", "space", "arrowup": what is printed on the key. For signs, and for letters other than a to z, the key's
 * place on the keyboard decides.
 */
export function keyName({ key, code }: Press): string {
  if (key === ' ') return 'space'
  const name = key.toLowerCase()
  return name.length > 1 || /[a-z0-9]/.test(name) ? name : code.replace(/^(Key|Digit)/, '').toLowerCase()
}

/**
 * Whether to keep a key from the world: the user is typing, in a dialog, giving the browser a command, or pressing a
 * focused button or link.
 */
export function isTaken(event: KeyboardEvent): boolean {
  const { target, ctrlKey, metaKey, altKey } = event
  if (ctrlKey || metaKey || altKey) return true
  if (!(target instanceof HTMLElement)) return false
  if (target.isContentEditable || target.matches('input, textarea, select') || target.closest('dialog')) return true
  return /^(space|enter)$/.test(keyName(event)) && target.matches('button:focus-visible, a:focus-visible')
}

/** The worlds that are open; the one that was opened or pressed last comes last. */
const worlds: HTMLElement[] = []
/** Whether the last press was outside all worlds. Opening a world makes this false again. */
let isElsewhere = false

/** Returns the window around a world. A press anywhere in the window, even on its title bar, counts as a press on the world. */
const windowOf = (root: HTMLElement): Element => root.closest('[data-window]') ?? root

function hear({ target }: PointerEvent): void {
  const pressed = worlds.findLast((root) => target instanceof Node && windowOf(root).contains(target))
  isElsewhere = pressed === undefined
  if (pressed) worlds.push(...worlds.splice(worlds.indexOf(pressed), 1))
}

/**
 * Whether the keys belong to this world. The open world that was opened or pressed last has them, until a press outside all
 * worlds.
 */
export const hasKeys = (root: HTMLElement): boolean => !isElsewhere && worlds.at(-1) === root

/** Gives a world the keys. Call the returned function when the world closes: the world that had the keys before gets them back. */
export function shareKeys(root: HTMLElement): () => void {
  if (worlds.length === 0) document.addEventListener('pointerdown', hear, { capture: true })
  worlds.push(root)
  isElsewhere = false
  return () => {
    worlds.splice(worlds.indexOf(root), 1)
    if (worlds.length === 0) document.removeEventListener('pointerdown', hear, { capture: true })
  }
}
