// The view shows one page at a time, and closes every other window: so what a page would open in a new one opens in its place.

export function openInPlace(): void {
  // Pages may replace this with their own: nothing depends on it.
  window.open = (address) => {
    const url = String(address ?? '')
    if (!url || url.startsWith('about:')) return null
    location.assign(url)
    return window
  }
}
