// Signed mail between people, carried by message boxes.
import { agreeToPerson } from '#chain/payments/known-payees.ts'
import { isSigned, signRecord } from '#chain/scripts/signed-record.ts'
import { partsOfName } from '#common/addresses/called-as.ts'
import { breather, unixNow } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import type { Request } from '#common/request.ts'
import type { MailRecord, MailRequest, ReceivedMail, UnreachedPerson } from '#common/types/facade-services.ts'
import { type KeyWallet, signerOfWallet } from '../wallet-signer.ts'
import { findPerson, MAIL_BOX, type Person } from './find-person.ts'
import { burdenOf, mailBoxes, messagesIn, probeListMessages, withMailHostRetry } from './message-box.ts'

const SUBJECT_MAX = 200
const TEXT_MAX = 50_000
const NAME_MAX = 300
const READERS_MAX = 100
/** How many senders to look up at each look into the box. Anybody can write letters in thousands of names. */
const LOOKUPS_MAX = 100

interface SentMail {
  /** Whom the mail reached. */
  sent: string[]
  failed: UnreachedPerson[]
  mail: MailRecord
}

/**
 * How long a letter that did not reach everybody can be sent again unchanged. After that, its old date would hide it
 * among older letters.
 */
const SAME_LETTER_SECONDS = 3_600

/**
 * Each wallet's latest letter, until it has reached everybody. A try that failed may have delivered the letter all the
 * same, so the next try must send the very same one.
 */
const unfinished = new WeakMap<KeyWallet, MailRecord>()

export class VykMail {
  readonly #wallet: KeyWallet
  readonly #reader: string
  readonly #fetcher: Request | undefined
  readonly #box: ReturnType<typeof mailBoxes>

  constructor(wallet: KeyWallet, reader: string, fetcher?: Request) {
    this.#wallet = wallet
    this.#reader = reader
    this.#fetcher = fetcher
    this.#box = mailBoxes(wallet)
  }

  resolve(who: string): Promise<Person> {
    return findPerson(who, { reader: this.#reader, fetcher: this.#fetcher })
  }

  /** Sends one signed record to all recipients. If one of them can't be reached, the others still get it. */
  async send({ from, to, subject, text, inReplyTo }: Omit<MailRequest, 'reader'>): Promise<SentMail> {
    const recipients = to.map((who) => who.trim()).filter(Boolean)
    if (recipients.length === 0) throw new Failure('invalid', 'Write who it is for.')
    const letter = {
      from,
      subject: subject.slice(0, SUBJECT_MAX),
      text: text.slice(0, TEXT_MAX),
      inReplyTo: inReplyTo ?? null,
    }
    const before = unfinished.get(this.#wallet)
    const mail: MailRecord =
      before && isSameLetter(before, letter) && recipients.every((who) => before.to.includes(who))
        ? before
        : await signRecord(signerOfWallet(this.#wallet), { p: MAIL_BOX, ...letter, to: recipients, t: unixNow() })
    unfinished.set(this.#wallet, mail)
    const outcome: SentMail = { sent: [], failed: [], mail }
    for (const who of recipients) {
      try {
        await this.#deliver(who, JSON.stringify(mail))
        outcome.sent.push(who)
      } catch (error) {
        outcome.failed.push({
          to: who,
          error: messageOf(error),
          ...(codeOf(error) === 'not-found' && { isNobody: true }),
        })
      }
    }
    // Forget only this letter: another one may have been sent in the meantime.
    if (outcome.failed.length === 0 && unfinished.get(this.#wallet) === mail) unfinished.delete(this.#wallet)
    return outcome
  }

  async #deliver(who: string, body: string): Promise<void> {
    const { identityKey: recipient, messageBox, mailBox } = await this.resolve(who)
    // If this person's key has changed, ask the sender before the letter goes out. A dishonest server could name a key
    // of its own, and then read the letter.
    await agreeToPerson('person', who, recipient)
    const box = this.#box(messageBox)
    await box.sendMessage({ recipient, messageBox: mailBox, body })
  }

  /** The letters in the user's box, newest first. If a letter cannot be verified, `why` says what is wrong. */
  async list(): Promise<ReceivedMail[]> {
    const box = this.#box(hosts.mail)
    const messages = await withMailHostRetry(
      (host) => messagesIn(box, MAIL_BOX, host),
      () => probeListMessages(this.#wallet, MAIL_BOX),
    )
    const burden = burdenOf(messages.filter(({ body }) => !isMail(body)))
    void this.ack(burden).catch(() => {})
    const identityOf = this.#senders()
    const mails: Promise<ReceivedMail>[] = []
    // Checking thousands of signatures at once would stop a phone for minutes.
    const breathe = breather()
    for (const { messageId, sender, body: mail } of messages) {
      if (!isMail(mail)) continue
      const letter = shortened(mail)
      const doubting = isSigned(mail)
        ? doubtAbout(letter, sender, identityOf)
        : Promise.resolve({ why: 'its signature does not match' })
      mails.push(
        doubting.then((doubt) => ({
          id: messageId,
          mail: letter,
          verified: doubt === null,
          ...doubt,
          senderKey: sender,
        })),
      )
      await breathe()
    }
    return (await Promise.all(mails)).sort((a, b) => b.mail.t - a.mail.t)
  }

  /** Removes messages from the box. */
  async ack(messageIds: readonly string[]): Promise<void> {
    if (messageIds.length === 0) return
    const box = this.#box(hosts.mail)
    await withMailHostRetry((host) => box.acknowledgeMessage({ messageIds: [...messageIds], ...(host && { host }) }))
  }

  /**
   * Returns a function that looks up a sender's key, and returns a doubt if that fails. Each sender is looked up only
   * once, however many letters they wrote. If there are too many senders, the others are looked up next time.
   */
  #senders(): (from: string) => Promise<string | Doubt> {
    const asked = new Map<string, Promise<string | Doubt>>()
    return async (from) => {
      if (!asked.has(from) && asked.size >= LOOKUPS_MAX) return { why: `${from} was not looked up yet`, isUnsure: true }
      const answer =
        asked.get(from) ??
        this.resolve(from).then(
          ({ identityKey }) => identityKey,
          (error) => ({
            why: `${from} could not be looked up`,
            // Say "unsure" only if the network's own server is silent: it will answer later. Any other host could stay
            // silent for ever.
            ...(codeOf(error) === 'busy' && isAtHome(from) && { isUnsure: true }),
          }),
        )
      asked.set(from, answer)
      return answer
    }
  }
}

const isSameLetter = (mail: MailRecord, letter: Pick<MailRecord, 'from' | 'subject' | 'text' | 'inReplyTo'>): boolean =>
  unixNow() - mail.t < SAME_LETTER_SECONDS &&
  mail.from === letter.from &&
  mail.subject === letter.subject &&
  mail.text === letter.text &&
  mail.inReplyTo === letter.inReplyTo

type Doubt = Pick<ReceivedMail, 'why' | 'isUnsure'>

/** Whether a name has no domain, or one of the app's own. The network's own server looks up such names. */
function isAtHome(from: string): boolean {
  const { domain } = partsOfName(from)
  return !domain || hosts.mailDomains.includes(domain)
}

/**
 * Cuts a mail to the length of a normal letter. A stranger could write a subject so long that the page would hang for
 * seconds each time it is drawn.
 */
const shortened = ({ p, from, to, subject, text, inReplyTo, t, pub, sig }: MailRecord): MailRecord => ({
  p,
  from: from.slice(0, NAME_MAX),
  to: to.slice(0, READERS_MAX).map((who) => who.slice(0, NAME_MAX)),
  subject: subject.slice(0, SUBJECT_MAX),
  text: text.slice(0, TEXT_MAX),
  inReplyTo: typeof inReplyTo === 'string' ? inReplyTo.slice(0, NAME_MAX) : null,
  t,
  pub,
  sig,
})

/** Why a signed mail may not come from the person that it names; null if nothing is wrong. */
async function doubtAbout(
  mail: MailRecord,
  sender: string,
  identityOf: (from: string) => Promise<string | Doubt>,
): Promise<Doubt | null> {
  const pub = mail.pub.toLowerCase()
  if (sender.toLowerCase() !== pub) return { why: 'it was sent by a different key than signed it' }
  const identity = await identityOf(mail.from)
  if (typeof identity !== 'string') return identity
  return identity === pub ? null : { why: `${mail.from} is someone else` }
}

/** Checks the fields, because anybody can put anything into a message box. */
function isMail(record: unknown): record is MailRecord {
  const to = pick(record, 'to')
  return (
    pick(record, 'p') === MAIL_BOX &&
    Number.isFinite(pick(record, 't')) &&
    Array.isArray(to) &&
    [...to, ...['from', 'subject', 'text', 'pub', 'sig'].map((name) => pick(record, name))].every(
      (value) => typeof value === 'string',
    )
  )
}
