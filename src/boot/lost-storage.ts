import { messageOf } from '#common/errors.ts'
import { inDatabase } from '#common/storage/indexed-db.ts'
import { phone } from '#phone/phone.ts'
import { isServed } from '#ui/frame/start-again.ts'

/** An empty database, only for trying whether the page reaches its storage. */
const DATABASE = ['quenrix.reached', 'nothing'] as const

const isLost = (): Promise<boolean> =>
  inDatabase(DATABASE, 'readonly', async () => false).catch((error: unknown) =>
    messageOf(error).startsWith('Connection to Indexed Database server lost'),
  )

/**
 * While the user is in another app, an iPhone may end the process that keeps the page's databases. From then on, the
 * page can neither save nor open a wallet until it is loaded again, so this does that as soon as the user is back.
 */
export const reloadIfStorageIsLost = (): (() => void) =>
  phone.life.onFront(async (front) => {
    if (!front || !(await isLost()) || !(await isServed())) return
    // First wait for payments that are being sent.
    await window.quenrix.vault.lock()
    location.reload()
  })
