// The registrar: gives each entitled voter one token, signed without seeing it, and takes the ballots that carry one.
import { Ballot, isSoundBallot } from '#chain/ballots/ballot.ts'
import { randomScalar, readPoint } from '#chain/ballots/group.ts'
import { inviteHash } from '#chain/ballots/invitations.ts'
import { checkToken, signBlindly } from '#chain/ballots/token.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { newId } from '#common/random.ts'
import { readAs } from '#common/shape.ts'
import { Refused } from '../../../../service.ts'
import type { World } from '../../../../world.ts'
import { signerOf } from '../../signed.ts'
import { keyText, type PollsDesk } from './desk.ts'
import { ballotsOf, mayVote, type PollRecord, statusOf } from './read-polls.ts'

/**
 * How long a voter who has taken the first step keeps other addresses waiting in giveToken.
 */
const SESSION_MS = 5000

/**
 * The gate for every step that gives a token or takes a ballot: the poll must have keys on this
 * desk and be open at that moment. A token that was given in time is of no use after the close.
 */
function keysFor(desk: PollsDesk, poll: PollRecord) {
  const keys = desk.keysOf(poll.txid)
  if (!keys) throw new Refused(404, { error: 'That poll has no registrar.' })
  if (statusOf(poll, desk) !== 'open') throw new Refused(403, { error: 'That poll is not open.' })
  return keys
}

/** Ends the session that began with the first step, and returns its secret number: nobody may sign with one twice. */
function endSession(desk: PollsDesk, poll: PollRecord, address: string, nonce: unknown): bigint {
  const { session } = desk
  // The desk has one session at a time. The nonce, the address and the poll must all match, so an
  // offer can't be finished by another voter or for another poll.
  if (!session || session.nonce !== nonce || session.address !== address || session.poll !== poll.txid)
    throw new Refused(403, { error: 'That offer has run out. Ask anew.' })
  // Cleared before the number is handed out, so a second request with the same nonce finds no
  // session. Two signatures made with one k for different challenges would reveal the registrar's
  // key.
  desk.session = null
  return session.k
}

/** Does one of the two steps of giving a token; `body` is the signed request. */
export function giveToken(world: World, desk: PollsDesk, poll: PollRecord, body: Record<string, unknown>): object {
  // A request that was already answered gets the same answer again, ahead of all other checks. A
  // voter whose answer was lost can therefore repeat it, although by then the session is gone and
  // they are marked as served.
  const before = desk.signed.get(String(body.sig))
  if (before) return { s: before }
  const keys = keysFor(desk, poll)
  // The nonce travels beside the signed record, so it is taken out before the signature is
  // checked.
  const { nonce, ...signed } = body
  const { address, record } = signerOf(signed)
  if (record.p !== 'morvik-token' || record.poll !== poll.txid)
    throw new Refused(400, { error: 'That asks for something else.' })
  if (!mayVote(world, poll, address)) throw new Refused(403, { error: 'You are not on the roll of that poll.' })
  // The set of served voters covers all polls, so the key joins the poll and the address. Invited
  // voters share the set, with the hash of their code in place of the address.
  const voter = `${poll.txid} ${address}`
  if (desk.served.has(voter)) throw new Refused(403, { error: 'You have had your token for that poll.' })

  if (record.step === '1') {
    const { session } = desk
    // Only another address has to wait. The same voter may start again, which replaces k and the
    // nonce and ends their earlier offer.
    if (session && session.until > now() && session.address !== address)
      throw new Refused(429, { error: 'The registrar is serving somebody else.', retry: 0.2 })
    const k = randomScalar()
    desk.session = { poll: poll.txid, address, nonce: newId(), k, until: now() + SESSION_MS }
    // The trick changes only the key that is shown. The second step still signs with the real one.
    const registrarPk = keyText(desk.trick === 'another key' ? randomScalar() : keys.registrar)
    return { R: keyText(k), registrarPk, nonce: desk.session.nonce }
  }
  // The session ends before the signature is made, and the voter is marked after it. If signing
  // fails, the voter has to begin with the first step again but has not lost their token.
  const s = signBlindly(keys.registrar, endSession(desk, poll, address, nonce), String(record.c))
  desk.served.add(voter)
  desk.signed.set(String(body.sig), s)
  return { s }
}

/** Takes a ballot that names nobody. Its token proves that the voter was entitled to vote. */
export async function takeBallot(
  world: World,
  desk: PollsDesk,
  poll: PollRecord,
  body: Record<string, unknown>,
): Promise<{ txid: string }> {
  const keys = keysFor(desk, poll)
  const ballot = readAs(Ballot, body)
  if (!ballot || !checkToken(keyText(keys.registrar), ballot.tokenMsg, ballot.token))
    throw new Refused(403, { error: 'That token is not one of ours.' })
  // The ballot names no voter, so the message under the token is what shows that the token was
  // used. It is compared with the ballots already taken for this poll.
  if (ballotsOf(world, desk, poll.txid).some(({ tokenMsg }) => tokenMsg === ballot.tokenMsg))
    throw new Refused(409, { error: 'That token has voted.' })
  const { options, tallyKey } = poll.spec
  const answers = (options as string[]).length
  // The ballot is checked against the poll's own tally key and number of options, and nothing is
  // written to the chain unless it passes.
  if (!(await isSoundBallot(poll.txid, readPoint(String(tallyKey)), answers, ballot)))
    throw new Refused(400, { error: 'That ballot does not check out.' })
  const script = fromHex(recordScript('morvik-vote', body))
  const { txid } = world.main.pay([{ script, satoshis: 0 }])
  // The txid exists only once the payment is made, and ballotsOf ignores a ballot until it is
  // noted here.
  desk.taken.add(txid)
  return { txid }
}

/** Does one of the two steps of giving a token to somebody who was invited; `body` has the code of their invitation. */
export function giveInvitedToken(desk: PollsDesk, poll: PollRecord, body: Record<string, unknown>): object {
  const keys = keysFor(desk, poll)
  // If no roll was uploaded for this root, the lookup gives undefined and every code is refused.
  const roll = desk.rolls.get(String(pick(poll.spec, 'roll', 'root')))
  const hash = inviteHash(String(body.code))
  if (!roll?.has(hash)) throw new Refused(403, { error: 'That is not one of the invitations.' })
  const voter = `${poll.txid} ${hash}`
  // A body without a challenge is the first step. Here the hash of the code stands where giveToken
  // has the address.
  if (body.c === undefined) {
    if (desk.served.has(voter)) throw new Refused(403, { error: 'That invitation has voted.' })
    const k = randomScalar()
    desk.session = { poll: poll.txid, address: hash, nonce: newId(), k, until: now() + SESSION_MS }
    return { R: keyText(k), registrarPk: keyText(keys.registrar), nonce: desk.session.nonce }
  }
  // No check of the served set is needed here: a session can only come from the first step, which
  // made that check, and ending it uses it up.
  const k = endSession(desk, poll, hash, body.nonce)
  desk.served.add(voter)
  return { s: signBlindly(keys.registrar, k, String(body.c)) }
}
