// What happens when the page loads, in order. The lock screen must be ready for typing soon, so whatever that screen
// does not need loads later.
import { setHosts } from '#common/hosts.ts'
import { installMobileFacade } from '#facade/frame.ts'
import { startLog } from '#facade/log/start-log.ts'
import { phone } from '#phone/phone.ts'
import { reloadIfStorageIsLost } from './lost-storage.ts'
import { followPhone } from './phone-events.ts'

/** In a build for the local network, asks the server that the page came from for the addresses of all services. */
async function findLocalNetwork(): Promise<void> {
  if (import.meta.env.MODE !== 'localnet') return
  setHosts(await (await fetch('/hosts.json')).json())
}

await findLocalNetwork()
followPhone()
installMobileFacade()
startLog()
reloadIfStorageIsLost()
await import('./render.tsx')
phone.sharing.dropOldFiles().catch((error: unknown) => console.error('[quenrix] old shared files:', error))
