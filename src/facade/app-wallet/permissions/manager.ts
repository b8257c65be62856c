// Decides what a web page may do, and asks the user if need be. Permissions that last are in the wallet file.
import { arePayees, notePayees } from '#chain/payments/known-payees.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { PermissionAnswer, PermissionGrant, PermissionRequest } from '#common/types/app-wallet.ts'
import { isForgeable, isOwnHost } from './originators.ts'
import { heldBy, isGuarded, isWalletOnly, protocolOf, SEALING_PROTOCOLS } from './protected-keys.ts'
import { Silence } from './silence.ts'

const TRUSTED_APP_KEY = 'app:trusted'
const MINUTE = 60_000
const GUARDED_MINUTES_MAX = 60

/** Network fees above this many satoshis count as part of a payment. */
export const SMALL_FEE_MAX = 1_000

/** Returns null if the page that asks is gone (`isThere`). That counts neither as a yes nor as a no. */
export type AskUser = (request: PermissionRequest, isThere: () => boolean) => Promise<PermissionAnswer | null>

type Outcome = 'yes' | 'no' | 'gone'

const always = () => true

const isText = (part: unknown): part is string => typeof part === 'string'

/** Names what a request is about. A grant covers every request with the same key. */
function permissionKey(request: PermissionRequest): string {
  switch (request.action) {
    case 'app':
      return TRUSTED_APP_KEY
    case 'guarded':
      return ['guarded', protocolOf(request), request.opening && 'open', request.address].filter(isText).join(':')
    case 'protocol': {
      const [level, name] = request.protocolID ?? [1, 'unknown']
      return `protocol:${level}:${name}${level === 2 ? `:${request.counterparty ?? 'self'}` : ''}`
    }
    case 'others':
      if (request.signedInBy !== undefined) return `others:sign:${request.signedInBy}`
      // The question names the site that brought the certificate, so a yes does not cover certificates from other
      // sites.
      if (request.fields)
        return `others:read:${request.certificateType}:${request.fields.toSorted().join()}:${request.keptBy ?? ''}`
      return request.basket === undefined
        ? `others:open:${protocolOf(request)}`
        : `others:delete:${request.basket}:${request.keptBy ?? ''}`
    case 'basket':
      return `basket:${request.basket ?? 'default'}`
    case 'certificate':
      return `certificate:${request.certificateType ?? 'any'}`
    default:
      return request.action
  }
}

/** Actions that need a yes of their own, even from a connected site. Such a yes counts until the user takes it back. */
const keptForGood: ReadonlySet<PermissionGrant['action']> = new Set(['addresses', 'others'])

/**
 * Whether a yes to this action connects the site. A connected site can read the user's lists, and sign with keys that
 * hold nothing, without another question.
 */
const connects = ({ action }: Pick<PermissionGrant, 'action'>): boolean =>
  action !== 'spending' && action !== 'guarded' && !keptForGood.has(action)

export class PermissionManager {
  /** The list in the wallet file itself. It is changed in place, so that every save includes the changes. */
  readonly #grants: PermissionGrant[]
  readonly #askUser: AskUser
  /**
   * Dialogs under way that equal requests share, by originator, key and wording. Payments and guarded keys share none.
   */
  readonly #shared = new Map<string, Promise<Outcome>>()
  /** Dialogs wait for each other. Otherwise, a tap could answer the wrong one. */
  #turn: Promise<unknown> = Promise.resolve()
  #asked = 0
  /**
   * The number of the last request that a no covers, by originator and key. A no covers every request with the same key
   * that the site made before that no.
   */
  readonly #refusedUpTo = new Map<string, number>()
  readonly #silence = new Silence()
  /** By originator: small network fees that have not been taken off its allowance yet. */
  readonly #unpaidFees = new Map<string, number>()

  /**
   * Returns the id of the identity in use. A site that knows one identity must not learn about another one without
   * asking.
   */
  readonly #identity: () => string | undefined

  #closed = false

  constructor(grants: PermissionGrant[], askUser: AskUser, identity: () => string | undefined = () => undefined) {
    this.#grants = grants
    this.#askUser = askUser
    this.#identity = identity
  }

  /**
   * Call this when the wallet is locked: every request after that, and every answer that comes late, counts as a no.
   */
  close(): void {
    this.#closed = true
  }

  list(): PermissionGrant[] {
    this.prune()
    return this.#grants
  }

  prune(): void {
    const time = now()
    // A grant that begins in the future was given while the phone's clock was ahead, and would last too long.
    const isOver = (from: number, to: number) => to <= time || from > time + MINUTE
    this.#drop(({ grantedAt, expiresAt }) => expiresAt !== null && isOver(grantedAt, expiresAt))
  }

  /** What the site was allowed for the identity in use. */
  forOriginator(originator: string): PermissionGrant[] {
    const front = this.#identity()
    return this.list().filter(
      (grant) => grant.originator === originator && (grant.identity === undefined || grant.identity === front),
    )
  }

  /** The grant that covers the request. */
  find(request: PermissionRequest): PermissionGrant | undefined {
    const key = permissionKey(request)
    return this.forOriginator(request.originator).find((grant) => grant.key === key)
  }

  revoke(id: string): void {
    this.#drop((grant) => grant.id === id)
  }

  revokeOriginator(originator: string): void {
    this.#drop((grant) => grant.originator === originator)
  }

  trust(originator: string): PermissionGrant | undefined {
    return this.forOriginator(originator).find(({ key }) => key === TRUSTED_APP_KEY)
  }

  isTrusted(originator: string): boolean {
    return this.trust(originator) !== undefined
  }

  trustedApps(): PermissionGrant[] {
    return this.list().filter(({ key }) => key === TRUSTED_APP_KEY)
  }

  /**
   * Lets a site spend up to `allowance` satoshis, and do everything that needs no separate yes. Without `minutes`, this
   * holds for good.
   */
  trustApp(originator: string, allowance: number, minutes?: number | null): void {
    if (isForgeable(originator))
      throw new Failure('refused', `Other pages could pretend to be ${originator}, so it cannot be trusted.`)
    this.#drop((grant) => grant.originator === originator && grant.key === TRUSTED_APP_KEY)
    const id = `${originator}:trusted:${now()}`
    this.#remember({ id, originator, action: 'app', key: TRUSTED_APP_KEY, remaining: allowance }, minutes ?? null)
  }

  /** Whether the user trusts or has connected the site. */
  isConnected(originator: string): boolean {
    return this.isTrusted(originator) || this.forOriginator(originator).some(connects)
  }

  /** Returns if the request may go ahead, and throws if it may not. */
  async require(request: PermissionRequest, isThere = always): Promise<void> {
    if (isWalletOnly(request))
      throw new Failure('refused', `The "${protocolOf(request)}" key is the wallet's own; no application can use it.`)
    if (this.#closed) throw declined(request)
    const wanted = isGuarded(request) && request.action !== 'guarded' ? asGuarded(request) : request
    if (!this.#passes(wanted)) await this.ask(wanted, isThere)
  }

  /** Asks even if the user has allowed the same before, and does not remember a yes. */
  async confirm(request: PermissionRequest, isThere = always): Promise<void> {
    await this.#askAlone({ ...request, once: true }, isThere)
  }

  /**
   * Asks the user, unless the request is already allowed when its turn comes. `#rememberYes` decides how long a yes is
   * remembered.
   */
  async ask(request: PermissionRequest, isThere = always): Promise<void> {
    if (request.action === 'guarded' && !request.always && this.find(request)) return
    if (request.action === 'spending' || request.action === 'guarded') return this.#askAlone(request, isThere)
    // A yes only covers the question that the user read, so requests with another reason get a dialog of their own.
    const subject = `${subjectOf(request)}|${request.reason}`
    // The dialog before this one may have left a grant that covers this request, too.
    const putNext = () => this.#inTurn(async () => (this.#passes(request) ? 'yes' : this.#putToUser(request, isThere)))
    for (;;) {
      const before = this.#shared.get(subject)
      const running = before ?? putNext()
      this.#shared.set(subject, running)
      const outcome = await running.finally(() => {
        if (this.#shared.get(subject) === running) this.#shared.delete(subject)
      })
      if (outcome === 'yes') return
      // If the page that asked first was gone before the user said yes, ask again for this page.
      if (outcome === 'no' || !before || !isThere()) throw declined(request)
    }
  }

  /** Whether the request may go ahead without asking. If it is a payment, takes it off the site's allowance. */
  #passes(request: PermissionRequest): boolean {
    const { originator, action } = request
    const own = isOwnHost(originator)
    if ((request.always || paysSomebodyNew(request)) && !own) return false
    if (keptForGood.has(action) || action === 'guarded') return own || this.find(request) !== undefined
    if (action === 'protocol' && request.protocolID?.[0] === 0) return true
    if (action !== 'spending') return this.isConnected(originator) || this.find(request) !== undefined

    const trusted = this.trust(originator)
    if (trusted && this.#deduct(trusted, request)) return true
    const grant = this.find(request)
    if (!grant) return false
    if (this.#deduct(grant, request)) return true
    this.revoke(grant.id)
    return false
  }

  /**
   * Takes a payment off an allowance, or returns false if the allowance is too small. Small fees are added up, and
   * taken off together once their sum is no longer small.
   */
  #deduct(grant: PermissionGrant, { originator, amount = 0, fee = 0 }: PermissionRequest): boolean {
    const fees = (this.#unpaidFees.get(originator) ?? 0) + fee
    const due = fees > SMALL_FEE_MAX ? fees : 0
    const left = (grant.remaining ?? 0) - amount - due
    // Written so that an amount that is not a number is never covered.
    if (!(left >= 0 && amount >= 0)) return false
    grant.remaining = left
    this.#unpaidFees.set(originator, fees - due)
    return true
  }

  /** Asks about this request alone: its dialog is not shared with equal requests. */
  async #askAlone(request: PermissionRequest, isThere: () => boolean): Promise<void> {
    const subject = subjectOf(request)
    const number = ++this.#asked
    const outcome = await this.#inTurn(async () => {
      if ((this.#refusedUpTo.get(subject) ?? 0) >= number) return 'no'
      if (!isThere()) return 'gone'
      if (!request.once && this.#passes(request)) return 'yes'
      const said = await this.#putToUser(request, isThere)
      if (said === 'no') this.#refusedUpTo.set(subject, this.#asked)
      return said
    })
    if (outcome !== 'yes') throw declined(request)
  }

  #inTurn<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
    const answer = this.#turn.then(ask)
    this.#turn = answer.catch(() => {})
    return answer
  }

  async #putToUser(request: PermissionRequest, isThere: () => boolean): Promise<Outcome> {
    if (this.#closed || this.#silence.holdsFor(request.originator)) return 'no'
    if (!isThere()) return 'gone'
    const once = request.once || request.always || isForgeable(request.originator)
    const identity = this.#identity()
    const answer = await this.#askUser(once ? { ...request, once } : request, isThere)
    if (!answer || (answer.approved && !isThere())) return 'gone'
    this.#silence.noteAnswer(request.originator, answer.approved)
    if (!answer.approved || this.#closed || this.#identity() !== identity) return 'no'
    if (!once) this.#rememberYes(request, answer)
    if (request.payees && paysSomebodyNew(request)) notePayees(request.payees.name, request.payees.keys)
    return 'yes'
  }

  #rememberYes(request: PermissionRequest, answer: PermissionAnswer): void {
    const { originator, action, amount = 0 } = request
    const { rememberMinutes: minutes = null, allowance = amount, trustApp, spendLimit = 0 } = answer
    const key = permissionKey(request)
    const identity = this.#identity()
    const id = `${originator}|${key}|${this.#asked}:${now()}`
    const grant = { id, originator, action, key, ...(identity !== undefined && { identity }) }
    if (keptForGood.has(action)) this.#remember(grant, null)
    else if (action === 'guarded') {
      if (minutes) this.#remember(grant, Math.min(GUARDED_MINUTES_MAX, minutes))
    } else if (trustApp) this.trustApp(originator, spendLimit, minutes)
    else if (minutes !== null) {
      const remaining = Math.max(0, allowance - amount)
      // Drop the earlier allowance: both together would be more than the user was told.
      this.#drop((one) => one.originator === originator && one.key === key && one.identity === identity)
      this.#remember(action === 'spending' ? { ...grant, remaining } : grant, minutes)
    }
  }

  #remember(grant: Omit<PermissionGrant, 'grantedAt' | 'expiresAt'>, minutes: number | null): void {
    const grantedAt = now()
    this.#grants.push({ ...grant, grantedAt, expiresAt: minutes === null ? null : grantedAt + minutes * MINUTE })
  }

  #drop(isOver: (grant: PermissionGrant) => boolean): void {
    for (let i = this.#grants.length - 1; i >= 0; i--) {
      const grant = this.#grants[i]
      if (grant && isOver(grant)) this.#grants.splice(i, 1)
    }
  }
}

const paysSomebodyNew = ({ payees }: PermissionRequest): boolean =>
  payees !== undefined && !arePayees(payees.name, payees.keys)

const subjectOf = (request: PermissionRequest): string => `${request.originator}|${permissionKey(request)}`

const declined = ({ originator }: PermissionRequest): Failure =>
  new Failure('declined', `The user declined this request from ${originator}.`)

const ONLY_IF = 'Allow it only if you are using that site right now and trust it with them'

/** The request as the user sees it, with a reason that says what the key holds or opens. */
function asGuarded(request: PermissionRequest): PermissionRequest {
  const { originator } = request
  const name = protocolOf(request)
  const sealed = request.opening ? SEALING_PROTOCOLS.get(name) : undefined
  if (sealed)
    return {
      ...request,
      action: 'guarded',
      title: 'Open what is sealed for you?',
      reason: `${originator} wants to use the key that opens ${sealed}. ${ONLY_IF}: it could read them.`,
    }
  const holds = heldBy(request) ?? 'your things'
  return {
    ...request,
    action: 'guarded',
    reason: `${originator} wants to sign with the key that holds ${holds}. ${ONLY_IF}: a signature with this key can move them.`,
  }
}
