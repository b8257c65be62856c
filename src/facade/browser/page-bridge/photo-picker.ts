// A press on a field for pictures, or for files of any kind, opens the phone's own gallery.
import type { Channel } from './channel.ts'

interface Photo {
  base64: string
  type?: string
  name?: string
}

/**
 * How long after a press the gallery may still open. Many pages have a button of their own, which opens the field by
 * script.
 */
const PRESS_MS = 5_000

/** Taken early, because the page can replace the browser's clock with its own. */
const clock = performance.now.bind(performance)

export function replacePhotoPicker({ call }: Channel): void {
  /** When the user last pressed something. A press only counts until it has opened the gallery. */
  let pressedAt = Number.NEGATIVE_INFINITY
  document.addEventListener(
    'click',
    (event) => {
      if (event.isTrusted) pressedAt = clock()
      const field = event.target instanceof Element ? event.target.closest('input') : null
      if (field?.type !== 'file' || !(field.accept || 'image').includes('image')) return
      event.preventDefault()
      event.stopImmediatePropagation()
      if (clock() - pressedAt > PRESS_MS) return
      pressedAt = Number.NEGATIVE_INFINITY
      call('quenrix.pickImage').then(
        (photo) => photo && putInto(field, photo as Photo),
        (error) => console.warn('quenrix picker', error),
      )
    },
    true,
  )
}

function putInto(field: HTMLInputElement, { base64, type = 'image/jpeg', name = 'photo.jpg' }: Photo): void {
  const bytes = Uint8Array.from(atob(base64), (char) => char.charCodeAt(0))
  const files = new DataTransfer()
  files.items.add(new File([bytes], name, { type }))
  field.files = files.files
  field.dispatchEvent(new Event('change', { bubbles: true }))
}
