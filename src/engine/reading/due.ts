// Which asset lists and token counts a pass has to ask for, and which it can skip.
import { now } from '#common/clock.ts'
import {
  HUGE_LIST,
  HUGE_WHOLE_MS,
  MOVES_NUDGE_MS,
  MOVES_RECOUNT_MS,
  QUICK_LOOK_FOR_MS,
  QUICK_LOOK_MIN,
} from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { ReadPass } from './pass.ts'

/** Whether the tokens at one of the wallet's addresses have to be counted again because of its latest payments. */
export function movesDue(wallet: MasterWallet, owner: string, at: number): boolean {
  const moves = [...wallet.tokenMoves.values()].filter((move) => move.owner === owner && !move.invalid)
  if (moves.length === 0) return false
  const asked = wallet.countAskedAt.get(owner) ?? 0
  return (
    moves.some(({ seen }) => seen !== undefined && seen > asked) ||
    at - (wallet.tokensAt.get(owner) ?? 0) > MOVES_RECOUNT_MS
  )
}

/** Whether tokens have to be counted again because of a recent payment, which is reason enough for a new read. */
export function movesNudge(wallet: MasterWallet): boolean {
  const time = now()
  const young = [...wallet.tokenMoves.values()].filter(({ invalid, at }) => !invalid && time - at < MOVES_NUDGE_MS)
  return [...new Set(young.map(({ owner }) => owner))].some((owner) => wallet.movesDue(owner, time))
}

/** Whether an address's asset list is so long that usually only its newest pages are read. */
export function hugeList(wallet: MasterWallet, address: string): boolean {
  const listed = wallet.listed.get(address)
  return !!listed && (listed.total >= HUGE_LIST || (listed.more === true && listed.total >= QUICK_LOOK_MIN))
}

/**
 * The addresses whose huge lists must be read whole in this pass. None in a deep pass, which reads every list anyway.
 */
export function hugeDue(wallet: MasterWallet, addresses: readonly string[], pass: ReadPass): string[] {
  if (pass.deep) return []
  return addresses.filter((address) => {
    if (!wallet.hugeList(address) || !wallet.lookupKey(address)) return false
    return wallet.cut.has(address) || pass.started - (wallet.listed.get(address)?.at ?? 0) > HUGE_WHOLE_MS
  })
}

/** Whether the assets of a busy address may be worked out from how its coins changed. */
export function busyDeltaOk(wallet: MasterWallet, address: string, pass: ReadPass): boolean {
  if (pass.deep) return false
  if (wallet.hugeList(address)) return true
  if (wallet.cut.has(address) || wallet.oddTouch.has(address)) return false
  const listed = wallet.listed.get(address)
  return !!listed && pass.started - listed.at <= QUICK_LOOK_FOR_MS
}

/** Whether an earlier pass put off reading the newest pages of a huge list. */
export function headDueBefore(wallet: MasterWallet, address: string, pass: ReadPass): boolean {
  const due = wallet.headDue.get(address)
  return due !== undefined && due !== pass.started
}
