// What the page says over the map: that it is loading, what went wrong and, to newcomers, how to use the map.

import { readStored, writeStored } from '#common/storage/storage.ts'
import { isThumbed } from '#common/thumbed.ts'
import { button, element } from '../../parts.ts'
import { page } from '../page.ts'

let statusTimer = 0

/** Waits a moment before it shows the text, so that nothing flashes up when the work is done quickly. */
export function showStatus(text: string, delay = 220) {
  clearTimeout(statusTimer)
  statusTimer = window.setTimeout(() => {
    page.status.textContent = text
    page.status.hidden = false
  }, delay)
}

export function hideStatus() {
  clearTimeout(statusTimer)
  page.status.hidden = true
}

type Way = readonly [label: string, run: () => void]

export function fail(title: string, text: string, ...ways: Way[]) {
  const keys = ways.map(([label, run], i) => {
    const act = () => {
      hideFailure()
      run()
    }
    return button(label, act, i ? 'quiet' : 'main')
  })
  page.failure.replaceChildren(element('h2', '', title), element('p', '', text), ...keys)
  page.failure.hidden = false
  keys[0]?.focus()
}

export function hideFailure() {
  page.failure.hidden = true
}

const HINT_KEY = 'sumaris-hint'
const HINT_AFTER_MS = 1400
const HINT_FOR_MS = 13_000

let hintTimers: number[] = []
let wasOffered = false

export function showHint() {
  if (readStored(HINT_KEY) !== null) return
  wasOffered = true
  const isTouch = isThumbed()
  page.hint.textContent = isTouch
    ? 'Drag to turn. Pinch to zoom. Tap a glowing cluster to go inside.'
    : 'Drag to turn. Scroll to zoom. Click a glowing cluster to go inside.'
  const show = window.setTimeout(() => (page.hint.hidden = false), HINT_AFTER_MS)
  hintTimers = [show, window.setTimeout(() => hideHint(false), HINT_AFTER_MS + HINT_FOR_MS)]
}

/**
 * Hides the hint. Users who have touched the map won't see it again, except inside the desktop, where the page can't
 * store that.
 */
export function hideHint(isSeen: boolean) {
  for (const timer of hintTimers) clearTimeout(timer)
  hintTimers = []
  page.hint.hidden = true
  if (isSeen && wasOffered) writeStored(HINT_KEY, '1')
}
