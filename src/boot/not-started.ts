import { startAgain } from '#ui/frame/start-again.ts'

/**
 * Where a script of the app is lost on the way at the very start, nothing of it runs, and the page would stay empty: in Safari after
 * each reload, too.
 */
export function tellIfNotStarted(): void {
  const tell = () => {
    const root = document.getElementById('root')
    // Between two of its screens the app that runs shows nothing either, and says itself what did not load.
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
  // Only on its way down does the page hear that a file failed.
  addEventListener('error', ({ target }) => target instanceof HTMLScriptElement && tell(), true)
  // Said by the build's own loader. Safari says nothing of a module that fails while it waits for another.
  addEventListener('vite:preloadError', tell)
}
