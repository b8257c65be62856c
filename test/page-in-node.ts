// Import this first in a test that runs in Node and calls code of the page: a window that hears events, and its storage.
// (A simulated browser would also replace fetch and Response, with which the local network works.) Only the browser's database,
// 'fake-indexeddb/auto', comes before it: it would lie in this file's window alone, and a worker loads it once.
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

// A helper that a test loads later finds the page that stands: another one would take away what the phone keeps.
if (!('window' in globalThis)) Object.assign(globalThis, { window: new EventTarget(), localStorage: storage })

// Newer versions of Node.js have locks, which outlive an app that a test ends in the middle of its work.
if (globalThis.navigator?.locks) Object.defineProperty(navigator, 'locks', { value: undefined, configurable: true })
