// Signs requests to Twetch as the user's account there, for pages. Asks the user first.
import { hashOfAddress } from '#chain/keys/address.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hash160 } from '#common/hashes.ts'
import { pick } from '#common/json.ts'
import { SIGIL_MOVE_WINDOW_MS } from '../actions/sigil-moves.ts'
import { withNumber } from '../actions/things.ts'
import { cleanText } from '../clean-text.ts'
import { type PageArgs, textIn } from '../page-args.ts'
import type { AppWalletState } from '../state.ts'
import { askTwetchFor, type TwetchSaid } from './answers.ts'
import { keyGone, readsAgain, readTransfer } from './request-text.ts'

/**
 * Counts characters of the whole message. The transaction in it is hex, two characters for each
 * byte, so the limit leaves room for a transaction of just under 2,000,000 bytes.
 */
const LONGEST = 4_000_000

/**
 * Uses `||` and not `??`, so a name that cleanText leaves empty also becomes "your Derev".
 */
const label = (name: string | null, number: number | null): string =>
  withNumber(cleanText(name, 60) || 'your Derev', number)

interface Question {
  title: string
  reason: string
  detail: string
}

/**
 * Resolves to nothing, so a refusal can reach the caller only as a rejection. Callers must await
 * it before they ask Twetch or sign, or the work would go on without the user's yes.
 */
const confirm = ({ permissions }: AppWalletState, originator: string, question: Question): Promise<void> =>
  permissions.confirm({ originator, action: 'guarded', ...question })

/** Tells the user what a page tried. Whatever they press, the page is refused. */
async function refuseAloud(app: AppWalletState, originator: string, question: Question): Promise<never> {
  // Waits for the answer but drops it, so a yes, a no and a failed question all end in the same
  // error for the page.
  await confirm(app, originator, question).catch(() => {})
  throw new Failure('declined', `The user declined this request from ${originator}.`)
}

/**
 * Checks the arguments, then leaves the message to one of two signers, each of which checks the
 * text, asks the user and has Twetch confirm the key before signing. Only the signature is
 * returned; sending the request is left to the page.
 */
export async function signTwetchRequest(app: AppWalletState, args: PageArgs, originator: string) {
  const user = pick(args, 'twetchUserId')
  // The number must be a real one and not text, because it is later compared with `===` to the
  // account that Twetch names. "601", 0 and 1.5 are all refused.
  if (typeof user !== 'number' || !Number.isSafeInteger(user) || user < 1)
    throw new Failure('invalid', "twetchUserId is the Twetch account's number.")
  const message = textIn(args, 'message')
  if (!message) throw new Failure('invalid', 'message is the text of the Twetch request to sign.')
  // Comes before the message is split and parsed, so an oversized text costs no more than this
  // comparison.
  if (message.length > LONGEST) throw new Failure('invalid', 'That request is too large to be a Derev transfer.')
  // GET must be the entire first line. "GET\n/v1/…" goes to signRead; anything else, such as "get"
  // or "PUT", goes to signTransfer, where readTransfer accepts POST alone. An unknown method is
  // therefore refused without a question.
  return { signature: await (/^GET(\n|$)/.test(message) ? signRead : signTransfer)(app, user, message, originator) }
}

async function signTransfer(app: AppWalletState, user: number, message: string, originator: string): Promise<string> {
  const { wallet } = app
  // Throws on a malformed request before the user is bothered. The txid is worked out from the
  // transaction in the body, so the page cannot simply claim one.
  const { collection, number, txid } = readTransfer(message, user)
  const note = app.sigilMovesSigned.get(txid)
  // Notes identify a collection by the hash160 of its id, not by the id itself: 64 hex characters
  // become 32 bytes, then a 20-byte hash, written as 40 hex characters. readTransfer has already
  // made sure that the id is 64 lowercase hex characters.
  const lock = toHex(hash160(fromHex(collection)))
  // The note must be recent, and one of its collectibles must match in both collection and number.
  // One noted without a number matches any number; one noted as 12 does not match a request for
  // 13.
  const moved =
    note && now() - note.at <= SIGIL_MOVE_WINDOW_MS
      ? note.sigils.find((sigil) => sigil.lock === lock && (sigil.number === null || sigil.number === number))
      : undefined
  // No note, a note that is too old and a collectible that was not in the transfer all end here,
  // so the page cannot tell which it was.
  if (!moved)
    return refuseAloud(app, originator, {
      title: 'A site asked for a Twetch signature Quenrix will not give',
      reason: `${originator} asked Quenrix to sign a Twetch request for a Derev transfer this wallet did not make for an app in the last 30 minutes.`,
      detail:
        'Quenrix signs nothing for it and tells the site no, whichever you press. A site that asks this may be finding out which transfers are yours.',
    })
  // Must come before askTwetchFor, because asking Twetch already shows it the user's keys.
  await confirm(app, originator, {
    title: 'A site wants one signature from your Twetch account',
    reason: `${originator} wants to sign as Twetch user ${user} the request that tells Twetch ${label(moved.name, moved.number)} went to ${moved.to ?? 'its new owner'}, in the transfer you just approved, so Twetch shows the new owner at once.`,
    detail: `Allow it only if you just made that transfer there yourself. Quenrix first asks Twetch whether the key for it is user ${user}'s (Twetch sees the key that held it and, for a Twetch phrase, its account key), then signs this one request and sends nothing; it asks again next time.`,
  })
  // The same list serves the key lookup and the signing, so both work from the same wallets.
  const sources = wallet.appSpendingSourceIds()
  const keys = wallet.twetchAccountKeysFor(moved.ownerHash160, sources)
  // Without this check, askTwetchFor would ask nothing and return an empty list, and the error
  // would wrongly say that Twetch had denied the key.
  if (keys.length === 0) throw keyGone()
  // Keys of other accounts are passed over. If the first key is account 7's and the second is
  // 601's, a request for 601 gets the second.
  const key = keyOfUser(
    await askTwetchFor(app.fetchFn, keys, user),
    user,
    `Twetch does not say the key for it is user ${user}'s. Nothing was signed.`,
  )
  return wallet.signMessageAsTwetchAccount(moved.ownerHash160, key, message, sources)
}

/**
 * Returns the key that belongs to the user's account, according to Twetch. Throws if none of the keys does, or if
 * Twetch could not say.
 */
function keyOfUser({ unreachable, said }: TwetchSaid, user: number, otherwise: string): string {
  // Kept apart from the refusal below, since trying again can help here. A match ends the asking
  // at once, so an unreachable result never hides a key that was already found.
  if (unreachable)
    throw new Failure(
      'busy',
      'Twetch could not be reached to say which account the key is. Nothing was signed; try again in a moment.',
    )
  const key = said.find(({ account }) => account === user)?.key
  if (!key) throw new Failure('refused', otherwise)
  return key
}

async function signRead(app: AppWalletState, user: number, message: string, originator: string): Promise<string> {
  // The call also validates the message and throws before the question is shown. Its result
  // changes only the wording of that question.
  const again = readsAgain(message, user) ? ', checked again against the chain' : ''
  await confirm(app, originator, {
    title: 'A site wants to read your Twetch wallet list',
    reason: `${originator} wants to sign as Twetch user ${user} a request that reads that account's wallet list from Twetch: its coins and its balance${again}. Nothing is spent or posted.`,
    detail: `Allow it only if you are checking your Twetch wallet there. Quenrix first asks Twetch whether your active wallet's Twetch key is user ${user}'s (Twetch sees that key), then signs this one request, which ${originator} sends to Twetch itself. It asks again next time.`,
  })
  const sources = app.wallet.appSpendingSourceIds()
  // A read concerns no particular collectible, so the keys come from the active wallet itself and
  // not from the hash of a former owner.
  const keys = app.wallet.twetchAccountPublicKeys(sources)
  if (keys.length === 0)
    throw new Failure(
      'refused',
      'Your active wallet is not a Twetch wallet, so nothing was signed. Switch to the Twetch wallet first.',
    )
  const key = keyOfUser(
    await askTwetchFor(app.fetchFn, keys, user),
    user,
    `Twetch does not say your active wallet's Twetch key is user ${user}'s. Nothing was signed.`,
  )
  return app.wallet.signMessageAsTwetchAccountKey(key, message, sources)
}

/** Finds out which Twetch account holds one of the user's Derevs (collectibles from Twetch). */
export async function getTwetchUserId(app: AppWalletState, args: PageArgs, originator: string) {
  const { wallet } = app
  // Accepts both spellings of an outpoint, "txid_0" and "txid.0", in either case. A missing
  // argument becomes empty text, which the pattern below refuses.
  const outpoint = (textIn(args, 'outpoint') ?? '').trim().replace('_', '.').toLowerCase()
  if (!/^[0-9a-f]{64}\.\d+$/.test(outpoint)) throw new Failure('invalid', 'outpoint is the Derev\'s "txid.vout".')
  const sources = wallet.appSpendingSourceIds()
  const sigil = wallet.heldSigils(sources).find((held) => held.outpoint.replace('_', '.') === outpoint)
  if (!sigil)
    return refuseAloud(app, originator, {
      title: 'A site asked about a Derev you do not hold',
      reason: `${originator} asked which Twetch account holds a Derev this wallet does not hold (${outpoint.slice(0, 12)}…).`,
      detail:
        'Quenrix tells it no, and nothing about your Zevizo, whichever you press. A site that asks this may be finding out which Zevizo are yours.',
    })
  await confirm(app, originator, {
    title: 'A site wants to know your Twetch account',
    reason: `${originator} wants to know which Twetch account holds ${label(sigil.name, sigil.number)}.`,
    detail: `If you allow it, Quenrix asks Twetch which account holds it, which shows Twetch the key that holds it (and, for a Twetch phrase, that phrase's account key), and tells ${originator} that account's number, or that it could not find one, and nothing else. Nothing is signed or moved.`,
  })
  // An address that gives no hash leads to an empty key list. Twetch is then not asked, and the
  // call ends as not found.
  const hash = hashOfAddress(sigil.address)
  const keys = hash ? wallet.twetchAccountKeysFor(toHex(hash), sources) : []
  // With null as the wanted account, the search stops at the first key that has any account.
  // `unreachable` is left out on purpose of the result, so an outage also ends in the "could not
  // say" error below.
  const { said } = await askTwetchFor(app.fetchFn, keys, null)
  const twetchUserId = said.find(({ account }) => account !== null)?.account
  if (!twetchUserId) throw new Failure('not-found', 'Quenrix could not say which Twetch account holds that Derev.')
  return { twetchUserId }
}

/** Tries to bring Twetch's list of an account's coins in step with the chain. */
export async function resyncTwetch(app: AppWalletState, args: PageArgs, originator: string) {
  const { wallet } = app
  const user = pick(args, 'twetchUserId')
  if (typeof user !== 'number' || !Number.isSafeInteger(user) || user < 1)
    throw new Failure('invalid', 'resyncTwetch needs twetchUserId, the number of a Twetch account.')
  // Ask about every account, even if it is not the user's. Otherwise, a page could try them all, and the one with a
  // question would be the user's.
  await confirm(app, originator, {
    title: `Sync your Twetch wallet with the chain for @${user}`,
    reason: `${originator} asks Quenrix to put right Twetch's list of account ${user}'s coins: Twetch is asked to read the chain again, and told of the account's own payments it missed. Nothing is spent or posted.`,
    detail:
      "Twetch is shown only the account's own payments, which are on chain for anyone already; never one with another of your wallets in it. It asks again next time.",
  })
  const sourceId = wallet.twetchSourceOf(user, wallet.appSpendingSourceIds())
  if (!sourceId)
    throw new Failure(
      'refused',
      `Your active wallet is not Twetch account ${user}'s, so there is nothing of Twetch's to sync. Switch to that wallet first.`,
    )
  const { before, after, looked, toldOk } = await wallet.syncTwetch(sourceId)
  const { twetchSats, chainSats, zevizOats, inStep } = after
  // An unknown count on either side gives 0. The difference is negative if the list grew, say from
  // 6 coins to 8, so it is raised to 0 in the result.
  const dropped = before.twetchCoins === null || after.twetchCoins === null ? 0 : before.twetchCoins - after.twetchCoins
  // `stale_left` is what Twetch lists beyond the chain: 12,000 listed, 9,000 in `chainSats` and
  // 1,000 in `zevizOats` leave 2,000. It is null if Twetch's own sum is unknown, while the other
  // two count as 0 when missing.
  return {
    checked: looked,
    told: toldOk,
    dropped: Math.max(0, dropped),
    stale_left: twetchSats === null ? null : Math.max(0, twetchSats - (chainSats ?? 0) - (zevizOats ?? 0)),
    twetchSats,
    chainSats,
    inStep,
  }
}
