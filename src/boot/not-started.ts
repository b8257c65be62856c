import { startAgain } from '#ui/frame/start-again.ts'

/**
 * Tells the user if the app does not start. If one of its scripts does not arrive at the very start, nothing of the app
 * runs, and the page would stay empty: in Safari, even after a reload.
 */
export function tellIfNotStarted(): void {
  const tell = () => {
    const root = document.getElementById('root')
    // A running app also shows nothing between two of its screens, but it says itself what did not load.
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
  // The build's own loader announces this. Safari fires no `error` event for a module that fails while it waits for another module.
  addEventListener('vite:preloadError', tell)
}
