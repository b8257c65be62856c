// The scripts of a coin's launch, in hex. Their outputs hold 1 satoshi each.
import { joinBytes, toHex, utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { InscriptionMap } from '#common/types/wallet.ts'
import { inscriptionScript, mapScript } from '../../scripts/inscriptions/write.ts'
import { lockV2Hex } from '../../scripts/listings/ordlock-v2.ts'
import { BSV20_TYPE } from '../../tokens/read-token.ts'
import { symbolOf, transferBefore } from '../../tokens/write-token.ts'
import type { LadderStep } from './ladder.ts'

/** The new coin, whose picture is output 1 of the same transaction. */
export function deployWithIconScript(address: string, sym: string, supply: bigint): string {
  const symbol = symbolOf(sym)
  if (symbol === null) throw new Failure('invalid', 'A ticker is 1 to 32 characters.')
  const deploy = { p: 'bsv-20', op: 'deploy+mint', sym: symbol, amt: String(supply), dec: '0', icon: '_1' }
  return toHex(inscriptionScript(address, BSV20_TYPE, utf8(JSON.stringify(deploy))))
}

export const pictureScript = (address: string, type: string, bytes: Uint8Array, map: InscriptionMap): string =>
  toHex(joinBytes(inscriptionScript(address, type, bytes), mapScript(map)))

/**
 * A step for sale: anyone who pays its price into the pot gets its coins, and the address `cancel` can take the step
 * back.
 */
export const ladderStepScript = (token: string, step: LadderStep, cancel: string, pot: string): string =>
  transferBefore(lockV2Hex(cancel, pot, step.price), token, step.amt)

/** The script of coins that belong to the launch's pot. */
export const heldScript = (token: string, amt: string, pot: string): string =>
  transferBefore(pot.toLowerCase(), token, amt)

interface LaunchNotice {
  token: string
  sym: string
  name?: string
  about?: string
  pot: string
  arbiters: readonly string[]
  plan: readonly LadderStep[]
  /** The part of the supply that is kept back, and the index of the output that holds it. */
  pool?: { v: number; amt: string } | null
  t?: number
  app?: string
}

/** The unsigned record that tells the network about a launch. `v` is the index of an output in the same transaction. */
export function launchRecord(notice: LaunchNotice) {
  const { token, sym, name, about, pot, arbiters, plan, pool, t = unixNow(), app = 'quenrix' } = notice
  const told = about?.trim().slice(0, 280)
  return {
    p: 'morvik-assert',
    type: 'launch',
    payload: {
      token,
      sym,
      name: (name || sym).slice(0, 64),
      ...(told && { about: told }),
      pot,
      arbiters,
      steps: plan.map(({ amt, price }, v) => ({ v, amt, price })),
      ...(pool && { pool }),
    },
    t,
    app,
  }
}
