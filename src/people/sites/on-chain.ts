import { Failure } from '#common/errors.ts'
import { openApp } from '#common/open-app.ts'
import { onchainAppAddress } from './chain-apps.ts'
import { openChainSite } from './chain-site.ts'

/** Opens the on-chain site of one of the network's apps: `openOnChain('pravel', 'Pravel')`. */
export async function openOnChain(site: string, name: string, path?: string, called = name): Promise<void> {
  const outpoint = await onchainAppAddress(site)
  if (!outpoint) throw new Failure('not-found', `${called} on chain is on its way: try again in a minute.`)
  openChainSite(outpoint, path, `⛓ ${name}`)
}

/** Opens a page of the encyclopedia. Uses its site on chain if there is one, otherwise the app. */
export async function readInDravo(subject: string): Promise<void> {
  const outpoint = await onchainAppAddress('dravo')
  if (outpoint) openChainSite(outpoint, `/page/${subject}`, '⛓ Dravo')
  else openApp('encyclopedia', `/${subject}`)
}
