// The small app that the user makes in the workshop, stored on this device, and the versions that were opened in a
// window to try.
import { useSyncExternalStore } from 'react'
import { newListeners } from '#common/listeners.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import type { Tod } from '#people/sites/tods.ts'

const KEY = 'quenrix.workshop'

/** The text that was last in the workshop; null the first time. */
export const keptDraft = (): string | null => readStored(KEY)

export const keepDraft = (text: string): boolean => writeStored(KEY, text)

let tried: ReadonlyMap<string, Tod> = new Map()
const listeners = newListeners()

/** The version of a draft that was last opened to try; null if there is none. */
export const useTriedDraft = (name: string): Tod | null =>
  useSyncExternalStore(listeners.subscribe, () => tried.get(name)) ?? null

export function tryDraft(draft: Tod): void {
  tried = new Map(tried).set(draft.name, draft)
  listeners.tell()
}

/** The small app that the workshop starts with. */
export const FIRST_TOD: Tod = {
  name: 'counter',
  title: 'Counter',
  glyph: '🔢',
  about: 'counts what you press, and remembers it',
  page: `<!doctype html>
<meta name="viewport" content="width=device-width">
<style>
  body { display: grid; place-items: center; height: 100vh; margin: 0; background: #f6efe2; font: 600 1rem system-ui; }
  button { width: 180px; height: 180px; border: 0; border-radius: 50%; background: #5c9150; color: #fff; font: 700 4rem system-ui; }
</style>
<button id="press">0</button>
<script>
  let count = 0
  quenrix.ask('values').then(({ values }) => {
    count = Number(values.count ?? 0)
    press.textContent = count
  })
  press.onclick = () => {
    press.textContent = ++count
    quenrix.ask('keep', { name: 'count', value: String(count) })
  }
</script>
`,
}
