// What the user is called at the network's own domain, and how letters are answered and dated.
import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { plainErrorText } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { count, orNull, record, words } from '#common/shape.ts'
import { isToday, timeOfDay } from '#common/texts/ages.ts'
import { shortPaymail } from '#common/texts/short-text.ts'
import type { UnreachedPerson } from '#common/types/facade-services.ts'
import { faceList } from '#people/faces.ts'
import { addressOfKey } from '#people/known-person.ts'
import { askReader, readerAnswer } from '#reader/answer.ts'
import type { Letter } from './kept-letters.ts'

const Named = record({ display: orNull(words), handle: orNull(words), name: orNull(words), number: orNull(count) })

/** "$Sam" → sam@wallet.example, "#72" → 72@…; a payment address keeps its capitals. */
export const mailAddress = (name: string): string => {
  const called = name.replace(/^[$#]/, '')
  const isAddress: boolean = looksLikeAddress(called)
  return `${isAddress ? called : called.toLowerCase()}@${hosts.mailDomains[0]}`
}

/**
 * The user's own mail address. Before the @ is a name or number that leads to them or, if there is none, their payment
 * address.
 */
export async function ownMailAddress(address: string): Promise<string> {
  const known = await askReader(`/api/resolve/${address}`, Named).catch(() => null)
  const { display, handle, name, number } = known ?? {}
  for (const called of [display, handle, name, number && String(number)])
    if (called && (await leadsTo(called, address))) return mailAddress(called)
  return mailAddress(address)
}

/**
 * Whether letters to a name reach this address. Anyone may call themselves Kofi in their profile, but letters to that
 * name may reach nobody, or another Kofi. Returns true if the network gives no clear answer.
 */
async function leadsTo(name: string, address: string): Promise<boolean> {
  const [local = ''] = mailAddress(name).split('@')
  const answer = await readerAnswer(`/api/mail/lookup/${encodeURIComponent(local)}`).catch(() => null)
  const key = answer?.body.identityKey
  return typeof key === 'string' ? addressOfKey(key) === address : answer?.status !== 404
}

/** "$sam, #72;  bob" → three people. But if somebody is called Mira Lund, "Mira Lund (#72)" is only one. */
export function recipientsIn(text: string): string[] {
  const fullNames = [...(faceList.current()?.values() ?? [])].flatMap(({ n }) =>
    n?.includes(' ') ? ` ${n.toLowerCase()}` : [],
  )
  return text
    .split(/[,;]/)
    .map((part) => part.trim().replace(/\s+/g, ' '))
    .flatMap((part) => (fullNames.some((name) => ` ${part.toLowerCase()}`.includes(name)) ? part : part.split(' ')))
    .filter(Boolean)
}

export interface Writing {
  to: string
  subject: string
  text: string
  inReplyTo: string | null
}

export const NEW_LETTER: Writing = { to: '', subject: '', text: '', inReplyTo: null }

export const isBlank = ({ to, subject, text }: Writing): boolean => !(to + subject + text).trim()

export function replyTo({ id, mail, out }: Letter): Writing {
  const { from, to, subject, text } = mail
  const quoted = text.split('\n').map((line) => `> ${line}`)
  return {
    to: out ? to.join(', ') : from,
    subject: /^re:/i.test(subject) ? subject : `Re: ${subject}`,
    text: ['', '', `${from} wrote:`, ...quoted].join('\n'),
    inReplyTo: id,
  }
}

/** "19:52" today, else the date. */
export const mailDateText = (t: number): string => (isToday(t) ? timeOfDay(t) : new Date(t * 1000).toLocaleDateString())

/** "Sent to #8. #99: Nobody is #99." */
export function outcomeText(sent: readonly string[], failed: readonly UnreachedPerson[]): string {
  const reached = sent.length > 0 ? `Sent to ${sent.map(shortPaymail).join(', ')}.` : ''
  // The user may have typed what somebody calls themselves in the chat. Letters don't find people by that name.
  const isCalled = failed.some(({ to, isNobody }) => isNobody && !/^\S*[@#$]/.test(to))
  return [
    reached,
    failed.map(({ to, error }) => `${shortPaymail(to)}: ${plainErrorText(error)}`).join(' · '),
    isCalled && 'Write only the #number beside their name in the chat’s Members.',
  ]
    .filter(Boolean)
    .join(' ')
}
