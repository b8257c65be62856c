// Short names of pages, for tabs and lists: of web addresses, and of sites on chain ("chain:<outpoint>", "void:…").

/** "https://www.tea.example:81/a" → "tea.example:81"; a text that is not a full web address stays as it is. */
export const urlHost = (address: string): string =>
  URL.canParse(address) ? new URL(address).host.replace(/^www\./, '') || address : address

export const isOnChain = (address: string): boolean => /^(?:void|chain):/i.test(address)

const NAMED_VOID = /^[1-9A-HJ-NP-Za-km-z]{62}([1-9A-HJ-NP-Za-km-z]{6})\.void$/
const OUTPOINT_VOID = /^([0-9a-f]{8})[0-9a-f]{56}i\d+\.void#/i

function voidLabel(address: string): string {
  const site = address.replace(/^void:/i, '')
  const end = NAMED_VOID.exec(site)?.[1]
  if (end) return `.void …${end}`
  const start = OUTPOINT_VOID.exec(site)?.[1]
  return start ? `.void ${start}…` : '.void'
}

/** The short name of a page for the browser's tabs, menus and start page. */
export function siteShortLabel(address: string): string {
  if (/^void:/i.test(address)) return voidLabel(address)
  if (!/^chain:/i.test(address)) return urlHost(address)
  const txid = address.slice('chain:'.length, 'chain:'.length + 64).replace(/_\d+$/, '')
  return `⛓ on chain …${txid.slice(-6)}`
}

/** The short name of a page for lists of pages. All "chain:" addresses get the same name. */
export function siteLabel(address: string): string {
  if (/^chain:/i.test(address)) return '⛓ a site on chain'
  return URL.canParse(address) ? urlHost(address) : (address.replace(/^https?:\/\//, '').split('/')[0] ?? '')
}

/** The title of a site on chain, with its name if one is given. A .void site's title never has a name. */
export const chainTitle = (address: string, name?: string): string => {
  if (/^void:/i.test(address)) return '🕳️ .void site'
  return name ? `⛓ ${name}` : '⛓ site on chain'
}
