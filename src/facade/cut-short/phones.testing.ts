// Two phones of one user, with the same words. One is in their hand; the other lies about with all that it keeps.
import { IDBFactory } from 'fake-indexeddb'
import type { Network } from '../../../network/open.ts'
import { PASSWORD, startApp } from '../../../test/killable-app.ts'

interface Phone {
  kept: [key: string, text: string][]
  databases: IDBFactory
}

export function twoPhones(network: Network, phrase: string) {
  let inHand: Phone = { kept: [], databases: new IDBFactory() }
  let other: Phone | null = null

  /** Ends the app, and starts the one of this phone. */
  async function start({ kept, databases }: Phone): Promise<void> {
    const starting = startApp(network)
    localStorage.clear()
    for (const [key, text] of kept) localStorage.setItem(key, text)
    globalThis.indexedDB = databases
    await starting
  }

  return {
    begin: async () => {
      await start(inHand)
      await window.quenrix.vault.create(PASSWORD, phrase)
    },
    openAgain: async () => {
      await startApp(network)
      await window.quenrix.vault.unlock(PASSWORD)
    },
    takeOther: async () => {
      const keys = Array.from({ length: localStorage.length }, (_, at) => localStorage.key(at) ?? '')
      inHand.kept = keys.map((key) => [key, localStorage.getItem(key) ?? ''])
      const isNew = other === null
      const next = other ?? { kept: [], databases: new IDBFactory() }
      other = inHand
      inHand = next
      await start(next)
      const { vault } = window.quenrix
      await (isNew ? vault.create(PASSWORD, phrase) : vault.unlock(PASSWORD))
    },
  }
}
