/** Copies a text to the clipboard; returns whether that worked. Never throws. */
export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    return copyByHand(text)
  }
}

/** For browsers that have no clipboard interface, or refuse to use it. */
function copyByHand(text: string): boolean {
  const before = document.activeElement
  const area = document.createElement('textarea')
  area.value = text
  area.readOnly = true
  Object.assign(area.style, { position: 'fixed', opacity: '0' })
  // While a dialog is open, nothing outside it can be selected.
  const place = before?.closest('dialog') ?? document.body
  try {
    place.append(area)
    area.select()
    return document.execCommand('copy')
  } catch {
    return false
  } finally {
    area.remove()
    if (before instanceof HTMLElement) before.focus()
  }
}
