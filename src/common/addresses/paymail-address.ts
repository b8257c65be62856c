// Recognises paymail addresses at other people's hosts. The app's own names look the same, but are paid in another way.
import { hosts } from '../hosts.ts'

const PAYMAIL = /^\$?[a-z0-9._+-]{1,64}@([a-z0-9-]+(\.[a-z0-9-]+)*\.[a-z]{2,})$/i

/** Whether a text has the form of a paymail address: name@domain. */
export const looksLikePaymail = (text: string): boolean => PAYMAIL.test(text)

/**
 * Whether a text is a paymail address at another host: name@domain, with or without a "$" in front. Domains that end in
 * .vyk or .void don't count, nor do the first three in `hosts.mailDomains`.
 */
export function isPaymail(text: string): boolean {
  const domain = PAYMAIL.exec(text.trim())?.[1]?.toLowerCase()
  return domain !== undefined && !/\.(vyk|void)$/.test(domain) && !hosts.mailDomains.slice(0, 3).includes(domain)
}

export interface PaymailAddress {
  alias: string
  domain: string
  /** The whole address: alias@domain. Like the two fields above, it is in lower case. */
  paymail: string
}

/** " $Ann@Example.com" → ann, example.com and ann@example.com. */
export function splitPaymail(text: string): PaymailAddress {
  const paymail = text.trim().replace(/^\$/, '').toLowerCase()
  const at = paymail.lastIndexOf('@')
  return { alias: paymail.slice(0, Math.max(at, 0)), domain: paymail.slice(at + 1), paymail }
}
