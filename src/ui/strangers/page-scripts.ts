// Scripts that the app puts at the head of strangers' pages. They are texts here, because they run in the page's frame,
// where they can use nothing of the app.

import { addressTxCount } from '#people/sites/address-tx-count.ts'
import { chainReadOrigins, inScript, intoHead } from './policies.ts'

/**
 * Makes links work. A link to a place in the same page ("#…") is followed inside the frame, and the viewer is told, so
 * that its back and forward buttons work. Links to other pages go to the viewer, which opens pages of the same site
 * immediately, and asks the user before it leaves the site.
 */
export const NAV_SCRIPT = `(() => {
  const tell = () => { try { parent.postMessage({ type: 'site-nav', hash: location.hash }, '*') } catch {} }
  const go = (hash) => { try { if (location.hash.replace(/^#/, '') !== hash) location.hash = hash } catch {} }
  addEventListener('hashchange', tell)
  addEventListener('click', (event) => {
    const link = event.target?.closest?.('a[href]')
    if (!link || event.defaultPrevented) return
    const address = link.getAttribute('href').trim()
    if (address.startsWith('#')) {
      if (link.target) return
      event.preventDefault()
      go(address.slice(1))
      return
    }
    if (/^(?!https?:|chain:|void:)[a-z][\\w+.-]*:/i.test(address)) return
    event.preventDefault()
    const leaves = /^[a-z][\\w+.-]*:/i.test(address)
    try { parent.postMessage(leaves ? { type: 'open', address } : { type: 'site-page', address }, '*') } catch {}
  })
  addEventListener('message', ({ source, data }) => {
    if (source === parent && data?.type === 'site-nav-go' && typeof data.hash === 'string') go(data.hash.replace(/^#/, ''))
  })
})()`

/**
 * Gives the page two functions: `quenrix.ask(type, fields)` returns a promise of the viewer's answer, and
 * `quenrix.hear(type, listener)` passes on the viewer's messages of one type.
 */
export const ASK_SCRIPT = `(() => {
  const waiting = new Map()
  const ears = []
  let ids = 0
  addEventListener('message', ({ source, data }) => {
    if (source !== parent || typeof data?.type !== 'string') return
    for (const [type, listener] of ears) if (type === data.type) listener(data)
    const answer = data.type.endsWith('-re') && waiting.get(data.id)
    if (!answer) return
    waiting.delete(data.id)
    if (data.ok) answer.done(data.value)
    else answer.failed(new Error(data.error))
  })
  const ask = (type, fields = {}) => new Promise((done, failed) => {
    const id = ++ids
    waiting.set(id, { done, failed })
    parent.postMessage({ ...fields, type, id }, '*')
  })
  const hear = (type, listener) => { ears.push([type, listener]) }
  Object.defineProperty(self, 'quenrix', { value: Object.freeze({ ask, hear }) })
})()`

/**
 * Repeats the page's requests to the explorer if the explorer is busy or can't be reached. If that doesn't help,
 * histories and transactions are read from JungleBus.
 */
const chainReadShim = (): string => `((explorer, jungleBus) => {
  const plain = self.fetch.bind(self)
  const pause = (ms) => new Promise((done) => setTimeout(done, ms))
  const hexOf = (base64) => Array.from(atob(base64), (c) => c.charCodeAt(0).toString(16).padStart(2, '0')).join('')
  const json = async (path) => {
    const answer = await plain(jungleBus + '/v1' + path)
    if (!answer.ok) throw new TypeError('JungleBus answered ' + answer.status)
    return answer.json()
  }
  const others = [
    [/\\/address\\/(\\w+)\\/confirmed\\/history/, async (address) => {
      const rows = await json('/address/get/' + address)
      const result = rows.map((row) => ({ tx_hash: row.transaction_id, height: row.block_height }))
      return Response.json({ address, result, error: '' })
    }],
    [/\\/tx\\/([0-9a-f]{64})\\/hex/i, async (txid) =>
      new Response(hexOf((await json('/transaction/get/' + txid)).transaction))],
  ]
  self.fetch = async (input, init) => {
    const address = String(input?.url ?? input)
    if (!address.startsWith(explorer) || (init?.method ?? input?.method ?? 'GET') !== 'GET') return plain(input, init)
    let failure
    for (const wait of [0, 600, 1800]) {
      if (wait) await pause(wait)
      try {
        const answer = await plain(input, init)
        if (answer.status !== 429 && answer.status < 500) return answer
        failure = answer
      } catch (error) {
        if (error?.name === 'AbortError') throw error
        failure = error
      }
    }
    for (const [path, read] of others) {
      const subject = path.exec(address)?.[1]
      if (subject) try { return await read(subject) } catch {}
    }
    if (failure instanceof Response) return failure
    throw failure
  }
})(${chainReadOrigins()
  .map((origin) => inScript(origin.replace(/\/$/, '')))
  .join(', ')})`

/**
 * Tools for sites on chain: scripts for their pages, a function that puts a text into a page's head, and one that
 * counts an address's transactions.
 */
export const sitePage = {
  /** A script for every site on chain. It repeats failed requests to the explorer. */
  get CHAIN_READ_SHIM() {
    return chainReadShim()
  },
  NAV_SCRIPT,
  addressTxCount,
  intoHead,
}
