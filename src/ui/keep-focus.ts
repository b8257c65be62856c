// Whoever walks the page by keyboard or hears it read stays where they were when the button that they pressed goes away.

/** From then on what stood around an element that goes takes its focus; a field that was switched off gets it back. */
export function keepFocus(page: HTMLElement): void {
  /** What had the focus last, and everything around it, from the inside out. */
  let path: HTMLElement[] = []

  page.addEventListener('focusin', ({ target }) => {
    path = []
    for (let at = target; at instanceof HTMLElement && at !== page; at = at.parentElement) path.push(at)
  })
  page.addEventListener('focusout', ({ target }) => {
    // The browser tells of a removal before it is done: only afterwards one sees whether the user went away by themselves.
    queueMicrotask(() => {
      if (target === path[0] && path[0]?.isConnected && !path[0].matches(':disabled')) path = []
    })
  })

  const mend = () => {
    const [last] = path
    if (!last || document.activeElement !== document.body) return
    if (last.isConnected) return last.focus({ preventScroll: true })
    const main = page.querySelector('main')
    const near = path.find((one) => one.isConnected && !one.contains(main)) ?? main
    if (!near) return
    if (near.tabIndex < 0) near.tabIndex = -1
    near.focus({ preventScroll: true })
  }
  new MutationObserver(mend).observe(page, { childList: true, subtree: true, attributeFilter: ['disabled'] })
}
