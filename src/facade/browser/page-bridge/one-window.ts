// When a page opens a new window, shows its address in the same window instead. The view shows one page at a time, and
// closes every other window.

export function openInPlace(): void {
  // Pages may replace this function with their own: it protects nothing.
  window.open = (address) => {
    const url = String(address ?? '')
    if (!url || url.startsWith('about:')) return null
    location.assign(url)
    return window
  }
}
