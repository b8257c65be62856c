// The pages that outside services have about a transaction, an address or a piece.
import { explorerAddressUrl, explorerTxUrl } from '#common/addresses/explorer-pages.ts'
import { hosts } from '#common/hosts.ts'

export interface ExplorerLink {
  /**
   * Chooses the button's letter. It isn't unique within a result: a target with both a transaction
   * and an address gives two "woc" links, so lists should be keyed by URL.
   */
  key: 'woc' | 'gorilla' | 'onesat'
  label: string
  url: string
}

export interface ExplorerTarget {
  txid?: string
  address?: string
  outpoint?: string
}

export function explorerLinksOf({ txid, address, outpoint }: ExplorerTarget): ExplorerLink[] {
  // These pages want an underscore: "ab.1" becomes "ab_1".
  const key = outpoint?.replace('.', '_')
  const links: (ExplorerLink | undefined | '')[] = [
    txid && { key: 'woc', label: 'WhatsOnChain', url: explorerTxUrl(txid) },
    address && { key: 'woc', label: 'WhatsOnChain', url: explorerAddressUrl(address) },
    key && { key: 'gorilla', label: 'GorillaPool', url: `${hosts.ordinals}/txos/${key}` },
    key && { key: 'onesat', label: '1Sat Market', url: `${hosts.ordinalPages}/outpoint/${key}/inscription` },
  ]
  // An absent or empty field leaves undefined or an empty string, which is dropped here.
  return links.filter((link) => typeof link === 'object')
}
