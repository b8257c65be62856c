// What a person does with a phone, in any engine. Everything is found by the words on the screen.
import { setTimeout as sleep } from 'node:timers/promises'
import { onTestFailed } from 'vitest'
import type { Engine } from './engine.ts'

interface Hand {
  /** Presses a button, a tab, a box or a link by its name, once it stands still and nothing covers it. */
  press(name: Words): Promise<void>
  /** Types into a field, over what was there. */
  type(field: Words, text: string): Promise<void>
  /** Waits until these words are on the screen; returns the text that has them. */
  see(text: Words): Promise<string>
}

/** A string means the whole text: "Send" does not find "Send now". */
type Words = string | RegExp

const LOOK_MS = 50
/** If a press was not heard by then, its target must have gone from under the finger. */
const LOOKS_PER_PRESS = 40

export function handOn(engine: Engine): Hand {
  let wanted: Words = ''
  onTestFailed(() => console.log(`Last looked for: "${wanted}".`))
  const until = async <Found>(look: () => Promise<Found | null>): Promise<Found> => {
    for (;;) {
      const found = await look()
      if (found !== null) return found
      await sleep(LOOK_MS)
    }
  }

  const press = async (name: Words, kinds: string): Promise<void> => {
    wanted = name
    for (;;) {
      const { x, y } = await until(() => engine.run(findControl, sourceOf(name), kinds))
      await engine.act([
        finger({ type: 'pointerMove', x, y }, { type: 'pointerDown', button: 0 }, { type: 'pointerUp', button: 0 }),
      ])
      for (let look = 0; look < LOOKS_PER_PRESS; look++) {
        const heard = await engine.run(heardPress)
        if (heard === 'here') return
        if (heard === 'beside') break
        await sleep(LOOK_MS)
      }
    }
  }

  return {
    press: (name) => press(name, CONTROLS),
    async type(field, text) {
      await press(field, FIELDS)
      await engine.run(selectAll)
      const keys = [...text].flatMap((value) => [
        { type: 'keyDown', value },
        { type: 'keyUp', value },
      ])
      await engine.act([{ type: 'key', id: 'keys', actions: keys }])
    },
    see(text) {
      wanted = text
      return until(() => engine.run(findText, sourceOf(text)))
    },
  }
}

const FIELDS = 'input, textarea'
const CONTROLS = `button, summary, label, a, select, ${FIELDS}`

const finger = (...actions: readonly object[]) => ({
  type: 'pointer',
  id: 'finger',
  parameters: { pointerType: 'touch' },
  actions,
})

const sourceOf = (words: Words): string =>
  typeof words === 'string' ? `^${words.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')}$` : words.source

// These run in the page.

async function findControl(source: string, kinds: string): Promise<{ x: number; y: number } | null> {
  const words = new RegExp(source)
  const spoken = (one: Element) => {
    const copy = one.cloneNode(true) as Element
    for (const hidden of copy.querySelectorAll('[aria-hidden="true"]')) hidden.remove()
    return copy.textContent
  }
  const nameOf = (one: HTMLInputElement) =>
    one.ariaLabel ?? one.labels?.[0]?.textContent ?? (spoken(one) || one.placeholder || one.title)
  const middle = (one: Element) => {
    const { x, y, width, height } = one.getBoundingClientRect()
    return { x: Math.round(x + width / 2), y: Math.round(y + height / 2) }
  }
  const isInFront = (one: Element) => {
    const { x, y } = middle(one)
    const top = document.elementFromPoint(x, y)
    // The label that contains a checkbox may cover it.
    return top !== null && (one.contains(top) || top.closest('label')?.contains(one) === true)
  }
  const named = [...document.querySelectorAll<HTMLInputElement>(kinds)].filter(
    (one) => !one.matches(':disabled, [aria-busy="true"]') && words.test(nameOf(one).trim()),
  )
  const found = named.find(isInFront)
  if (!found) {
    named.find((one) => one.getClientRects().length > 0)?.scrollIntoView({ block: 'center' })
    return null
  }
  const before = middle(found)
  await new Promise((next) => requestAnimationFrame(() => requestAnimationFrame(next)))
  const after = middle(found)
  if (before.x !== after.x || before.y !== after.y || !isInFront(found)) return null
  document.body.dataset.heard = ''
  // Go by the name, too, because the page may have drawn it again since.
  const hear = ({ target }: Event) => {
    const pressed = target instanceof Element && target.closest<HTMLInputElement>(kinds)
    document.body.dataset.heard = pressed && words.test(nameOf(pressed).trim()) ? 'here' : 'beside'
  }
  document.addEventListener('click', hear, { once: true, capture: true })
  return after
}

const heardPress = (): string => document.body.dataset.heard ?? ''

function selectAll(): void {
  const field = document.activeElement
  if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) field.select()
}

function findText(source: string): string | null {
  const words = new RegExp(source)
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_ELEMENT)
  for (let one = texts.nextNode() as HTMLElement | null; one; one = texts.nextNode() as HTMLElement | null) {
    const text = one.textContent.trim()
    if (
      words.test(text) &&
      one.checkVisibility() &&
      ![...one.children].some((child) => words.test(child.textContent.trim()))
    )
      return text
  }
  return null
}
