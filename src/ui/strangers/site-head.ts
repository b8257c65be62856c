// What the viewer puts at the head of a site on chain.
import { ASK_SCRIPT, NAV_SCRIPT, sitePage } from './page-scripts.ts'
import { chainReadOrigins, inScript, scriptTag } from './policies.ts'

interface SiteHead {
  /** Where in the page to begin, without "#". */
  hash: string
  /** For a .void site: its key, and the address of its board. */
  sealed?: { key: string; board: string } | null
}

export function siteHead({ hash, sealed }: SiteHead): string {
  const voidSite = sealed && inScript({ ...sealed, read: chainReadOrigins() })
  const scripts = [
    hash && `location.hash = ${inScript(hash)}`,
    NAV_SCRIPT,
    voidSite && `Object.defineProperty(self, 'VOID', { value: Object.freeze(${voidSite}) })`,
    ASK_SCRIPT,
    sitePage.CHAIN_READ_SHIM,
  ]
  return scripts
    .filter((script) => typeof script === 'string' && script !== '')
    .map((script) => scriptTag(String(script)))
    .join('')
}
