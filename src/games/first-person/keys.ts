// Keys of a world: what each is called, and when one belongs to somebody else.

type Press = Pick<KeyboardEvent, 'key' | 'code'>

/** "w", "1", "space", "arrowup": what stands on the key. A layout without such letters goes by the key's place. */
export function keyName({ key, code }: Press): string {
  if (key === ' ') return 'space'
  const name = key.toLowerCase()
  return name.length > 1 || /[a-z0-9]/.test(name) ? name : code.replace(/^(Key|Digit)/, '').toLowerCase()
}

/** Somebody types, is in a dialog, gives the browser a command, or presses a button that they reached by keyboard. */
export function isTaken(event: KeyboardEvent): boolean {
  const { target, ctrlKey, metaKey, altKey } = event
  if (ctrlKey || metaKey || altKey) return true
  if (!(target instanceof HTMLElement)) return false
  if (target.isContentEditable || target.matches('input, textarea, select') || target.closest('dialog')) return true
  return /^(space|enter)$/.test(keyName(event)) && target.matches('button:focus-visible, a:focus-visible')
}

/** The worlds that are open; the one pressed last stands last. */
const worlds: HTMLElement[] = []
/** The last press fell outside of all. */
let isElsewhere = false

/** A world fills its window: the bar that moves and enlarges it is the world's, too. */
const windowOf = (root: HTMLElement): Element => root.closest('[data-window]') ?? root

function hear({ target }: PointerEvent): void {
  const pressed = worlds.findLast((root) => target instanceof Node && windowOf(root).contains(target))
  isElsewhere = pressed === undefined
  if (pressed) worlds.push(...worlds.splice(worlds.indexOf(pressed), 1))
}

/** Whether the keys belong to this world: they do once it opens, and from each press in it to the next one elsewhere. */
export const hasKeys = (root: HTMLElement): boolean => !isElsewhere && worlds.at(-1) === root

/** Lets a world have keys until the returned function is called; then they go back to the one before. */
export function shareKeys(root: HTMLElement): () => void {
  if (worlds.length === 0) document.addEventListener('pointerdown', hear, { capture: true })
  worlds.push(root)
  isElsewhere = false
  return () => {
    worlds.splice(worlds.indexOf(root), 1)
    if (worlds.length === 0) document.removeEventListener('pointerdown', hear, { capture: true })
  }
}
