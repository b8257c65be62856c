// Reads the names by which people are written to or paid: "$ann", "#8", "ann@a.example".
import { Failure } from '../errors.ts'
import { hosts } from '../hosts.ts'
import { inOurDigits } from '../texts/typed-amount.ts'

/** Drops the sign in front of a name, but not from "$420": that is a handle, and "420" is somebody else's number. */
export function partsOfName(who: string): { local: string; domain: string } {
  const text = inOurDigits(who).trim()
  const at = text.lastIndexOf('@')
  const local = (at > 0 ? text.slice(0, at) : text).replace(/^(#|\$(?!\d+$))/, '')
  if (!local) throw new Failure('invalid', 'Write who it is for: a name, a number, or name@domain.')
  return { local, domain: at > 0 ? text.slice(at + 1).toLowerCase() : '' }
}

/** The error for a handle like "$420", for which the network would find the holder of the number #420. */
export const alsoNumber = (handle: string): Failure =>
  new Failure(
    'not-found',
    `To reach ${handle}, write their #number or address: ${handle} could also mean user ${handle.replace('$', '#')}.`,
  )

/** One spelling for all ways to write a name: "$Ann" and "ann@<a domain of the app>" become "ann", "#08" is "8". */
export function calledAs(who: string): string {
  const { local, domain } = partsOfName(who.toLowerCase())
  const name = local.trim().replace(/^0+(?=\d+$)/, '')
  return !domain || hosts.mailDomains.includes(domain) ? name : `${name}@${domain}`
}
