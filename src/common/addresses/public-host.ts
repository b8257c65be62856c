// Checks addresses that strangers give, such as a mail domain, a paymail host or a message box. They must lead to the
// open web, not into the network that the phone is in.

const NAME = /^(?=.{1,253}$)([a-z0-9]([a-z0-9-]{0,61}[a-z0-9])?\.)+[a-z][a-z0-9-]*[a-z0-9]$/i
const PRIVATE = /(^|\.)(local|localhost|localdomain|internal|intranet|lan|home|corp|private|home\.arpa)$/i

/**
 * Removes the slashes at the end of an address. Stays fast even if a stranger's address has thousands of slashes in its
 * middle.
 */
export const withoutEndSlashes = (address: string): string => address.replace(/(?<!\/)\/+$/, '')

/** Whether the text is a host name of the open web, with an optional port. Returns false for IP addresses. */
export function isPublicHost(host: string): boolean {
  const [name = '', port = '443', ...rest] = host.split(':')
  return rest.length === 0 && /^\d{1,5}$/.test(port) && NAME.test(name) && !PRIVATE.test(name)
}

/** Whether the text is an https address at a public host, without a user name or password. */
export function isPublicAddress(address: string): boolean {
  const url = URL.canParse(address) ? new URL(address) : null
  return url?.protocol === 'https:' && !url.username && !url.password && isPublicHost(url.host)
}
