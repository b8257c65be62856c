// Two phones of one user, with the same recovery phrase. One is in use. The other is put aside, with everything that it
// has stored.
import { IDBFactory } from 'fake-indexeddb'
import type { Network } from '../../../network/open.ts'
import { PASSWORD, startApp } from '../../../test/killable-app.ts'
import { openWithOnly, storedBefore, watchStore } from './lost-minute.testing.ts'

interface Phone {
  kept: [key: string, text: string][]
  databases: IDBFactory
}

export function twoPhones(network: Network, phrase: string) {
  let inHand: Phone = { kept: [], databases: new IDBFactory() }
  let other: Phone | null = null
  let walletFile: string | null = null

  /** Ends the running app, and starts the one on this phone. */
  async function start({ kept, databases }: Phone): Promise<void> {
    const starting = startApp(network)
    localStorage.clear()
    for (const [key, text] of kept) localStorage.setItem(key, text)
    globalThis.indexedDB = databases
    await starting
    watchStore()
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
    /** Opens the app after the browser died and lost a share of the last minute. */
    openWithout: async (share: number) => {
      await openWithOnly(network, storedBefore(share))
      watchStore()
    },
    saveFile: async () => {
      const { phone, usePhone: replacePhone } = await import('#phone/phone.ts')
      const shareFile = async ({ bytes }: { bytes: Uint8Array }) => {
        walletFile = new TextDecoder().decode(bytes)
      }
      const putBack = replacePhone({ sharing: { ...phone.sharing, shareFile } })
      await window.quenrix.vault.exportFile()
      putBack()
    },
    /**
     * Replaces the phone in hand, which is lost. The new one gets the wallet file that was saved last or, if there is
     * none, the recovery phrase.
     */
    replace: async () => {
      inHand = { kept: [], databases: new IDBFactory() }
      await start(inHand)
      const { vault } = window.quenrix
      if (walletFile === null) await vault.create(PASSWORD, phrase)
      else {
        await vault.importFile(walletFile)
        await vault.unlock(PASSWORD)
      }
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
