import { startAgain } from '#ui/frame/start-again.ts'

/**
 * Shows a message if the app does not start. If one of its first scripts does not arrive, nothing of the app runs, and
 * the page would stay empty.
 */
export function tellIfNotStarted(): void {
  const tell = () => {
    const root = document.getElementById('root')
    // The page is also empty while a running app changes screens. Then the app itself says what did not load.
    if (!root || root.hasChildNodes() || 'started' in root.dataset) return
    const box = document.createElement('div')
    box.style.padding = '2rem'
    const words = document.createElement('p')
    words.textContent = 'Quenrix did not load. Check the connection and try again.'
    const again = document.createElement('button')
    again.textContent = 'Try again'
    again.onclick = () => {
      again.disabled = true
      void startAgain()
    }
    box.append(words, again)
    root.append(box)
  }
  // Listen in the capture phase (`true`): only there does the page hear that a file failed.
  addEventListener('error', ({ target }) => target instanceof HTMLScriptElement && tell(), true)
  // The build's own loader fires this event. It is needed for Safari, which fires no `error` event for a module that
  // fails while it waits for another module.
  addEventListener('vite:preloadError', tell)
}
