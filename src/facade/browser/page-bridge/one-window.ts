// Opens in the same window what a page would open in a new one: the view shows one page at a time, and closes every other window.

export function openInPlace(): void {
  // Pages may replace this function with their own: it protects nothing.
  window.open = (address) => {
    const url = String(address ?? '')
    if (!url || url.startsWith('about:')) return null
    location.assign(url)
    return window
  }
}
