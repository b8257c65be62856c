// Publishes a poll or an election: first logo, trustees and invitations, and the poll itself last.
import { inviteHash, newCode, normCode, rollRoot } from '#chain/ballots/invitations.ts'
import { makeCollectionItemMeta, NETWORK_COLLECTIONS } from '#chain/content/collections.ts'
import { addressOf } from '#chain/keys/address.ts'
import { fromHex } from '#common/bytes.ts'
import { breather, unixNow } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { anything, listOf, MISFIT, record, text } from '#common/shape.ts'
import { counted } from '#common/texts/numbers.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { oncePerFile } from '#people/pictures/once-per-file.ts'
import { readBareFile } from '#people/pictures/shrink.ts'
import { plainText, recordsOnChain } from '#people/reader/chain-records.ts'
import { checkStillInFront, currentSigner } from '#people/signer.ts'
import { type Poll, polls, postToPolls, postToPollsOnce, readPolls } from './poll.ts'
import { dropUnfinished, keepInvitations, keepUnfinished, type Unfinished } from './unfinished.ts'

const QUESTION_MAX = 500
const DESC_MAX = 2000
const ORG_MAX = 60
const NAME_MAX = 120
const TRUSTEES = 3
/**
 * Separates the two reasons for a refusal in `write`: a poll signed longer ago than this is signed
 * again, a younger one is given up.
 */
const JUST_NOW_SECONDS = 60

export interface ElectionForm {
  question: string
  desc: string
  answers: readonly { label: string; about: string }[]
  multi: boolean
  max: number
  who: 'anyone' | 'numbers' | 'invite'
  invites: number
  mode: Poll['mode']
  /** Unix seconds; 0 for now. */
  opens: number
  closes: number
  orgName: string
  logo: File | null
  onMorvik: boolean
}

/**
 * `codes` is null unless people vote by invitation.
 */
export interface Published {
  txid: string
  codes: readonly string[] | null
}

/** Tells which of the steps is under way; null once all are done. */
type OnSteps = (steps: { labels: readonly string[]; at: number } | null) => void

const LAST_STEP = 'Putting the election on chain'

export async function publishElection(form: ElectionForm, onSteps: OnSteps): Promise<Published> {
  const { mode, who, logo, invites } = form
  const secret = mode === 'encrypted'
  const byInvitation = who === 'invite'
  const labels = [
    logo && 'Putting your logo on chain (your wallet pays a few sats)',
    secret && 'Setting up the trustees and the registrar',
    byInvitation && `Making ${counted(invites, 'invitation')} on this device`,
    byInvitation && 'Sending the network their hashes, never the codes',
    LAST_STEP,
  ].filter((label) => typeof label === 'string')
  // The position in `labels` of the step under way. Skipped steps have no label, so `done` may be
  // called only for steps that are listed, or the display would run ahead.
  let at = 0
  const done = () => onSteps({ labels, at: ++at })
  onSteps({ labels, at })

  const signer = await currentSigner()
  const question = form.question.trim().slice(0, QUESTION_MAX)
  const name = form.orgName.trim().slice(0, ORG_MAX)
  const org = { ...(name && { name }), ...(logo && { logo: await putLogo(logo, name) }) }
  if (logo) done()

  const keys = secret ? await holdCeremony() : null
  if (secret) done()

  // This one object grows along the way: first the codes, then the signed poll, then the ceremony.
  // It is stored again after it grows, so that `finishElection` can take up the work later.
  const entry: Unfinished = { codes: null, question, ...(name && { org: name }), at: unixNow(), poll: null }
  let roll: { n: number; root: string } | undefined
  if (byInvitation) {
    const { codes, hashes } = await makeInvitations(invites)
    entry.codes = codes
    // The codes exist only on this device, while the network gets just their hashes. They must be
    // stored before the hashes leave, or the invitations could be registered with nobody able to
    // hand them out.
    if (!(await keepUnfinished(entry))) {
      throw new Failure(
        'invalid',
        'This device has no room left for your invitations, and nobody else would have them. Free some space, or make fewer.',
      )
    }
    done()
    // The poll's record carries only the number of hashes and their root. The hashes themselves go
    // to the network in the request below, beside the signed roll.
    roll = { n: hashes.length, root: await rollRoot(hashes, breather()) }
    const signed = await window.quenrix.wallet.signRecord({ p: 'morvik-roll', ...roll, t: unixNow() })
    await postToPollsOnce('/api/polls/roll', { ...signed, hashes })
    done()
  }

  await checkStillInFront(signer?.address, 'nothing was asked')
  // An election by invitation gets the local scope even if `onMorvik` is set.
  const local = byInvitation || !form.onMorvik
  entry.poll = await polls.sign({
    p: 'morvik-post',
    b: question,
    poll: { ...specOf(form, org), ...keys?.spec, ...(roll && { roll }) },
    ...(local && { scope: 'local' }),
  })
  if (keys) entry.ceremony = keys.ceremony
  // Without codes a failed write is no reason to stop, because nothing irreplaceable is lost. With
  // codes, the poll must not go out unless it is stored beside them.
  if (!(await keepUnfinished(entry)) && entry.codes)
    throw new Failure('invalid', 'This device has no room left for your poll.')
  return finishElection(entry, onSteps)
}

/**
 * Puts a signed poll on the network, with everything that belongs to it. However often this is tried, it stays one
 * poll.
 */
export async function finishElection(entry: Unfinished, onSteps: OnSteps): Promise<Published> {
  const { poll, ceremony, codes } = entry
  if (!poll) throw new Failure('invalid', 'There is no poll to finish.')
  // A known txid means that an earlier try got the poll written, so only the steps after that are
  // repeated.
  const txid = entry.txid ?? (await write(entry, poll))
  const kept = await keepInvitations(txid, entry)
  // The txid is stored before the ceremony is bound to it. If binding fails, the next try skips
  // the writing and only binds again. The entry stored further down has no `ceremony`, so a later
  // try doesn't bind once more.
  if (ceremony) {
    await keepUnfinished({ ...entry, txid })
    await postToPolls('/api/polls/ceremony/bind', { ceremony, txid })
  }
  // If the device has no room for a second copy of the codes, they stay among the unfinished elections.
  if (kept) await dropUnfinished(entry)
  else
    await keepUnfinished({
      codes,
      question: entry.question,
      at: entry.at,
      poll,
      txid,
      ...(entry.org && { org: entry.org }),
    })
  onSteps(null)
  return { txid, codes }
}

async function write(entry: Unfinished, poll: SignedRecord): Promise<string> {
  try {
    return await polls.postSigned('post', poll)
  } catch (error) {
    // After any other failure the entry stays stored, and the same signed poll can be sent again.
    if (codeOf(error) !== 'refused') throw error
    // The poll may have been written earlier, and is refused now only because its signature is old. Check that first,
    // or the codes of a real election would be lost.
    const before = await writtenBefore(poll)
    if (before) return before
    // Signed 45 seconds ago, the poll can't be refused for its age: the refusal is final and the
    // entry goes. Signed 300 seconds ago, it is signed anew. The comparison is negated so that a
    // time that gives NaN counts as just now and isn't signed again.
    if (!(unixNow() - Number(pick(poll, 't')) > JUST_NOW_SECONDS)) {
      await dropUnfinished(entry)
      throw error
    }
    const anew = await polls.sign(poll)
    // Another key would make this somebody else's poll, and `writtenBefore` would then search
    // under the wrong address.
    if (anew.pub !== poll.pub)
      throw new Failure('declined', 'You asked this with another wallet. Switch to it, then finish.')
    // Stored before it is sent, because `writtenBefore` recognises a poll by its signature. If the
    // answer gets lost, the next try must know the newest one.
    await keepUnfinished({ ...entry, poll: anew })
    return write(entry, anew)
  }
}

/** The txid of a signed poll if the network has it from an earlier try; null if not. */
async function writtenBefore(poll: SignedRecord): Promise<string | null> {
  // The question only narrows the search, which saves reading every poll of this author from the
  // chain. The signature decides, so another poll with the same question isn't taken for this one.
  const asked = plainText(pick(poll, 'b'))
  for (const { txid, question } of await readPolls(addressOf(fromHex(poll.pub)))) {
    if (plainText(question) !== asked) continue
    const records = await recordsOnChain(txid)
    // No records means that the chain could not be read, not that the poll is missing. Returning
    // null here would let `write` sign and send a second poll.
    if (records.length === 0)
      throw new Failure('busy', 'The network could not show your polls just now. Try again later.')
    if (records.some(({ sig }) => sig === poll.sig)) return txid
  }
  return null
}

/** The fields of the poll's record, in the order in which they are written. */
function specOf({ answers, closes, mode, who, opens, desc, multi, max }: ElectionForm, org: object) {
  // Blank lines stay in the list, so that each one keeps the position of its answer. The list is
  // left out only if all are blank.
  const about = answers.map((answer) => answer.about.trim().slice(0, 280))
  // An encrypted election takes one answer per ballot, whatever the form says. Elsewhere `max` is
  // cut to the number of answers: 5 with 3 answers becomes 3.
  const several = multi && mode !== 'encrypted'
  const said = desc.trim().slice(0, DESC_MAX)
  return {
    options: answers.map(({ label }) => label.trim().slice(0, 80)),
    closes,
    mode,
    who,
    ...(opens > unixNow() && { opens }),
    ...(said && { desc: said }),
    ...(about.some(Boolean) && { about }),
    ...(Object.keys(org).length > 0 && { org }),
    ...(several && { kind: 'multi', max: Math.min(max, answers.length) }),
  }
}

/**
 * The poll's record names the logo by the outpoint returned here, so the logo has to be on chain
 * before the poll is signed.
 */
const putLogo = oncePerFile('poll', async (file: File, name: string) => {
  const { id: collectionId, name: collection } = NETWORK_COLLECTIONS.images
  const { outpoint } = await window.quenrix.wallet.inscribe({
    bytesBase64: (await readBareFile(file)).base64,
    contentType: file.type,
    map: makeCollectionItemMeta({
      app: 'vote',
      type: 'ord',
      name: `${name || 'Election'} logo`.slice(0, NAME_MAX),
      collectionId,
      collection,
    }),
  })
  return outpoint
})

const Ceremony = record({ ceremony: text, tallyKey: text, registrarPk: text, trustees: listOf(anything) })

/**
 * The result is split: `spec` goes into the poll's record, while `ceremony` stays outside it and
 * is needed later to bind the keys to the txid.
 */
async function holdCeremony() {
  const signed = await window.quenrix.wallet.signRecord({ p: 'morvik-ceremony', trustees: TRUSTEES, t: unixNow() })
  const answer = Ceremony(await postToPolls('/api/polls/ceremony', signed))
  if (answer === MISFIT) throw new Failure('busy', 'The trustees gave no keys. Try again later.')
  const { ceremony, tallyKey, registrarPk, trustees } = answer
  return { ceremony, spec: { tallyKey, registrarPk, trustees } }
}

async function makeInvitations(wanted: number): Promise<{ codes: string[]; hashes: string[] }> {
  const breathe = breather()
  const codes = new Map<string, string>()
  // The map is keyed by the normalised code, so two codes that differ only in their writing count
  // once. The loop goes on until there are `wanted` distinct ones.
  while (codes.size < wanted) {
    const code = newCode()
    codes.set(normCode(code), code)
    await breathe()
  }
  const hashes: string[] = []
  for (const code of codes.values()) {
    hashes.push(inviteHash(code))
    await breathe()
  }
  // Sorting the hashes loses the order of the codes, so a hash's position doesn't tell which code
  // it belongs to.
  return { codes: [...codes.values()], hashes: hashes.sort() }
}
