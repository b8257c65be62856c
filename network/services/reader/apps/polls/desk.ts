// What the polls' back end keeps for itself, and the tricks that tests can make it play.
import { G, pointText, randomScalar, type Scalar, sum, times } from '#chain/ballots/group.ts'
import { newId } from '#common/random.ts'

/** Keys of one election: the registrar's, and one for each trustee. */
interface Ceremony {
  registrar: Scalar
  trustees: readonly Scalar[]
}

/** A voter who was offered a point and has not asked for the signature yet. */
interface OpenSession {
  poll: string
  address: string
  nonce: string
  k: Scalar
  until: number
}

type Trick =
  /** The first ballot is listed twice. */
  | 'ballot twice'
  /** A ballot carries a token that nobody signed. */
  | 'forged token'
  /** One trustee's part is replaced with another's. */
  | 'false part'
  | 'changed total'
  /** The registrar answers each voter with a different key. */
  | 'another key'

export class PollsDesk {
  /** Polls whose time is up already, by txid. */
  readonly closed = new Set<string>()
  /** How many trustees open the total after the close; null for all of them. */
  opening: number | null = null
  trick: Trick | null = null

  readonly ceremonies = new Map<string, Ceremony>()
  /** Poll → its ceremony. */
  readonly bound = new Map<string, string>()
  /** Root → the hashes of the invitations under it. */
  readonly rolls = new Map<string, ReadonlySet<string>>()
  session: OpenSession | null = null
  /** Poll and voter, for each voter who has had a token. */
  readonly served = new Set<string>()
  /** Signature of a request → the answer to it, so that the same question gets the same answer. */
  readonly signed = new Map<string, string>()
  /** Ballots that were checked when they came. */
  readonly taken = new Set<string>()

  hold(trustees: number): { id: string; ceremony: Ceremony } {
    const ceremony = { registrar: randomScalar(), trustees: Array.from({ length: trustees }, randomScalar) }
    const id = newId()
    this.ceremonies.set(id, ceremony)
    return { id, ceremony }
  }

  keysOf(poll: string): Ceremony | null {
    return this.ceremonies.get(this.bound.get(poll) ?? '') ?? null
  }
}

export const keyText = (key: Scalar): string => pointText(times(G, key))

export const publicKeys = ({ registrar, trustees }: Ceremony) => ({
  tallyKey: pointText(sum(trustees.map((key) => times(G, key)))),
  registrarPk: keyText(registrar),
  trustees: trustees.map((key, at) => ({ i: at + 1, pk: keyText(key), bound: true })),
})
