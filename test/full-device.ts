/** Keeps the browser's storage from growing, as on a full device, until the returned function is called. */
export function fillDevice(): () => void {
  const { setItem } = localStorage
  const size = () =>
    Array.from({ length: localStorage.length }, (_, at) => localStorage.key(at) ?? '').reduce(
      (sum, key) => sum + key.length + (localStorage.getItem(key) ?? '').length,
      0,
    )
  const most = size()
  localStorage.setItem = (key, text) => {
    const more = text.length - (localStorage.getItem(key)?.length ?? -key.length)
    if (more > 0 && size() + more > most) throw new DOMException('full', 'QuotaExceededError')
    setItem(key, text)
  }
  return () => {
    localStorage.setItem = setItem
  }
}
