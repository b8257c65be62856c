// Opens the pot with one transaction that pays half to the holder of #1 and half to the holder of #2. Before each of
// them signs, their own wallet works the transaction out itself and checks that their half comes to them.
import { Transaction } from '@bsv/sdk'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { inputPreimage, SCOPE } from '#chain/scripts/sign-input.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { refused } from '#common/errors.ts'
import { hash256 } from '#common/hashes.ts'
import { hosts } from '#common/hosts.ts'
import { jsonPost, readerAnswer } from '#reader/answer.ts'
import { fetchPotStatus, type PotStatus, potScript } from './pot.ts'
import { type Seat, seatsHeld, seatsToSign } from './seats.ts'

const SATS_PER_KB = 500
const SCOPE_HEX = SCOPE.ALL.toString(16)

/** The miners' fee in satoshis for a release that takes this many payments out of the pot. */
export const releaseFee = (inputs: number): number => Math.ceil(((10 + 190 * inputs + 2 * 34) * SATS_PER_KB) / 1000)

/** #1 gets the odd satoshi. */
export const splitHalves = (sats: number): readonly [one: number, two: number] => {
  const half = Math.floor(sats / 2)
  return [sats - half, half]
}

function read(hex: string): Transaction | null {
  try {
    return Transaction.fromHex(hex)
  } catch {
    return null
  }
}

/**
 * Returns what the seat has to sign, one hash for each input. Throws if the release differs in any way from what this
 * wallet works out.
 */
export function checkRelease(
  status: PotStatus,
  seat: Seat,
  identity: string,
  keys: readonly string[] = hosts.potSeatKeys,
): readonly Uint8Array[] {
  const { plan, holders } = status
  const [one, two] = holders
  if (!status.ready || !plan || !one || !two || holders.length !== 2) throw refused('There is no release to sign.')
  const lock = potScript(keys)
  if (status.potScript !== lock)
    throw refused('The pot the network shows is not the casino pot this wallet knows; not signing.')
  if (holders[seat - 1] !== identity)
    throw refused(`The release pays #${seat}'s half somewhere other than this wallet; not signing.`)

  const tx = read(plan.unsigned)
  const takes = tx?.inputs.map(({ sourceTXID, sourceOutputIndex }) => `${sourceTXID}_${sourceOutputIndex}`) ?? []
  if (!tx || !takes.length || takes.join() !== plan.inputs.map(({ outpoint }) => outpoint).join())
    throw refused('The release does not take what it says from the pot; not signing.')

  const total = plan.inputs.reduce((sum, { sats }) => sum + sats, 0)
  const halves = splitHalves(total - releaseFee(takes.length))
  const wanted = [one, two].map((address, at) => `${halves[at]} ${toHex(p2pkhScript(address))}`)
  const pays = tx.outputs.map(({ satoshis, lockingScript }) => `${satoshis} ${lockingScript.toHex()}`)
  if (pays.join() !== wanted.join())
    throw refused('The release does not pay half to #1 and half to #2 of all of it, less the fee; not signing.')

  const subscript = fromHex(lock)
  const hashes = plan.inputs.map(({ sats }, at) =>
    hash256(inputPreimage(tx, at, { satoshis: sats, subscript }, SCOPE.ALL)),
  )
  if (hashes.map(toHex).join() !== plan.hashes.join())
    throw refused('The release the network shows is not the one this wallet works out; not signing.')
  return hashes
}

/** Signs as this seat and sends the signatures to the network. Returns whether that opened the pot. */
export async function signRelease(
  status: PotStatus,
  seat: Seat,
  identity: string,
  keys: readonly string[] = hosts.potSeatKeys,
): Promise<boolean> {
  const hashes = checkRelease(status, seat, identity, keys)
  const sigs: string[] = []
  for (const hash of hashes) {
    const { sig, seatPub } = await window.quenrix.wallet.seatSign({ hash: [...hash], seat })
    if (seatPub.toLowerCase() !== keys[seat - 1]?.toLowerCase())
      throw refused(`This wallet's key for #${seat} is not the one in the casino pot; not signing.`)
    sigs.push(sig + SCOPE_HEX)
  }
  const signed = { plan: status.plan?.id, pos: seat - 1, sigs }
  const { ok, status: code, body } = await readerAnswer('/api/casino/pot/release/sign', jsonPost(signed))
  if (!ok) throw refused(typeof body.error === 'string' ? body.error : `the network answered ${code}`)
  return body.released === true
}

/** Signs with every seat that the identity holds. Returns whether the release went out, and what to tell the player. */
export async function releasePot(identity: string): Promise<{ isOut: boolean; said: string }> {
  const held = seatsHeld(await fetchPotStatus(), identity)
  for (const seat of held) {
    const status = await fetchPotStatus()
    if (!status.plan) throw refused('There is nothing in the pot to release.')
    if (!seatsToSign(status, identity).includes(seat)) continue
    if (await signRelease(status, seat, identity)) return { isOut: true, said: 'Released: half to #1 and half to #2.' }
  }
  const other = held[0] === 1 ? 2 : 1
  const when = held.length > 1 ? 'the network takes it' : `#${other} signs from their own wallet`
  return { isOut: false, said: `Signed. The release goes out when ${when}.` }
}
