// Import this first in a test that runs in Node and calls code of the page. It provides a window that hears events, and
// its storage. (A simulated browser would also replace fetch and Response, with which the local network works.) Only
// 'fake-indexeddb/auto' has to be imported before it. Otherwise, that package puts its database into this file's
// window, which is gone in the next test file, and a worker loads the package only once.
const kept = new Map<string, string>()

const storage: Storage = {
  get length() {
    return kept.size
  },
  clear: () => kept.clear(),
  getItem: (key) => kept.get(key) ?? null,
  key: (index) => [...kept.keys()][index] ?? null,
  removeItem: (key) => void kept.delete(key),
  setItem: (key, value) => void kept.set(key, value),
}

// If there is a page already, keep it for the helpers that a test loads later: a new one would lose what the phone
// keeps.
if (!('window' in globalThis)) Object.assign(globalThis, { window: new EventTarget(), localStorage: storage })

// Remove the locks of newer Node.js versions: they would outlive an app that a test ends in the middle of its work.
if (globalThis.navigator?.locks) Object.defineProperty(navigator, 'locks', { value: undefined, configurable: true })
