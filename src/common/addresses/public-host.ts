// Addresses that strangers name: a mail domain, a paymail host, a message box. They may lead to the open web alone, never
// into the network that the phone is in.

const NAME = /^(?=.{1,253}$)([a-z0-9]([a-z0-9-]{0,61}[a-z0-9])?\.)+[a-z][a-z0-9-]*[a-z0-9]$/i
const PRIVATE = /(^|\.)(local|localhost|localdomain|internal|intranet|lan|home|corp|private|home\.arpa)$/i

/** An address without the slashes at its end. Strangers write some: a run of slashes inside must not hold the page. */
export const withoutEndSlashes = (address: string): string => address.replace(/(?<!\/)\/+$/, '')

/** Whether the text is a host name of the open web, with an optional port; bare IP addresses are not. */
export function isPublicHost(host: string): boolean {
  const [name = '', port = '443', ...rest] = host.split(':')
  return rest.length === 0 && /^\d{1,5}$/.test(port) && NAME.test(name) && !PRIVATE.test(name)
}

/** Whether the text is a web address with TLS at a public host. */
export function isPublicAddress(address: string): boolean {
  const url = URL.canParse(address) ? new URL(address) : null
  return url?.protocol === 'https:' && !url.username && !url.password && isPublicHost(url.host)
}
