/**
 * Lets the browser's storage grow by no more than `room` characters, as on a full device, until the returned function
 * is called. The keys count, too.
 */
export function fillDevice(room = 0): () => void {
  const { setItem } = localStorage
  const size = () =>
    Array.from({ length: localStorage.length }, (_, at) => localStorage.key(at) ?? '').reduce(
      (sum, key) => sum + key.length + (localStorage.getItem(key) ?? '').length,
      0,
    )
  const most = size() + room
  localStorage.setItem = (key, text) => {
    const more = text.length - (localStorage.getItem(key)?.length ?? -key.length)
    if (more > 0 && size() + more > most) throw new DOMException('full', 'QuotaExceededError')
    setItem(key, text)
  }
  return () => {
    localStorage.setItem = setItem
  }
}
