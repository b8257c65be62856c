// The house's own money: what it holds, spends and takes in.
import { P2PKH, PrivateKey, SatoshisPerKilobyte, Transaction } from '@bsv/sdk'
import { now } from '#common/clock.ts'
import { SATS_PER_BSV } from '#common/texts/money.ts'
import type { Output } from '../../../ledger/records.ts'
import { Refused } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { unspentAt } from '../../ordinals/rows.ts'
import { GIFT_ADDRESS, GIFT_KEY, HOUSE_ADDRESS } from '../house.ts'
import { recordsOf } from '../records/index.ts'
import { DAY_MS, dayOf, perDay } from './days.ts'

const DAYS = 7

const coinsAt = ({ main }: World, address: string): Output[] =>
  unspentAt(address, { ledger: main, until: Number.POSITIVE_INFINITY })
const sumOf = (coins: readonly Output[]) => coins.reduce((sum, { satoshis }) => sum + satoshis, 0)

/** The fees of all records by day. The faucet pays them, but the books count them as the house's. */
const feesByDay = ({ main }: World) =>
  [...main.transactions()].flatMap((tx) => {
    // Transactions that spend nothing are left out, since their inputs would sum to 0 and the fee
    // would come out negative.
    const isWritten = tx.spends.length > 0 && tx.outputs[0]?.satoshis === 0 && recordsOf(tx).length > 0
    return isWritten ? [[dayOf(tx.takenAt), sumOf(tx.spends) - sumOf(tx.outputs)] as const] : []
  })

export function houseMoney(world: World, seat: number) {
  const { founders } = world.apps
  const { lowTill } = world.reader
  const amount = (sats: number) => ({ sats, usd: (sats / SATS_PER_BSV) * world.price.usd })
  const [held, gifts] = [HOUSE_ADDRESS, GIFT_ADDRESS].map((address) => coinsAt(world, address)) as [Output[], Output[]]
  // Eight days: the seven before today and, last, today itself. The answer lists the seven and
  // shows today on its own.
  const days = Array.from({ length: DAYS + 1 }, (_, i) => dayOf(now() - (DAYS - i) * DAY_MS))
  const spent = perDay(days, feesByDay(world))
  const today = spent.at(-1) ?? 0
  // The average runs over all eight days, with today and days without records included: 800 sats
  // in all make 100 a day. If it is 0, `daysLeft` is null instead of a division by zero.
  const aDay = Math.round(spent.reduce((sum, sats) => sum + sats, 0) / spent.length)
  // This only tells the screen which buttons to offer. `collect` and `setBudget` check the seat
  // again themselves, through the function of the same name.
  const mayAct = seat < 2
  return {
    configured: true,
    low: lowTill !== null,
    ...(lowTill && { lowWhy: lowTill }),
    holds: { ...amount(sumOf(held)), mb: sumOf(held) / world.main.feePerKb / 1000 },
    address: HOUSE_ADDRESS,
    today: { spent: today, budget: founders.budget, left: Math.max(0, founders.budget - today) },
    days: days.slice(0, -1).map((day, i) => ({ day, sats: spent[i] ?? 0 })),
    daysLeft: aDay > 0 ? Math.floor(sumOf(held) / aDay) : null,
    aDay,
    rate: { satsPerKb: world.main.feePerKb },
    waiting: { gifts: { ...amount(sumOf(gifts)), coins: gifts.length }, payments: { names: 0 } },
    giftAddress: GIFT_ADDRESS,
    collectsGifts: true,
    may: { budget: mayAct, collect: mayAct },
  }
}

/** Moves the gifts into the coins that the house pays from. */
export async function collect(world: World, seat: number) {
  mayAct(seat)
  const { giftTrouble } = world.apps.founders
  // Trouble is reported inside a normal answer, not thrown, and no coin is touched.
  if (giftTrouble) return { gifts: { satoshis: 0, swept: 0, error: giftTrouble } }
  const coins = coinsAt(world, GIFT_ADDRESS)
  if (coins.length === 0) return {}
  const sweep = new Transaction()
  // Each input brings the whole transaction it spends from, because the amount and script of the
  // spent output go into the fee and the signature.
  for (const { tx, vout } of coins)
    sweep.addInput({
      sourceTransaction: Transaction.fromBinary([...tx.raw]),
      sourceOutputIndex: vout,
      unlockingScriptTemplate: new P2PKH().unlock(new PrivateKey([...GIFT_KEY])),
    })
  // A change output has no amount of its own yet; `fee` gives it whatever the inputs leave after
  // the fee. Signing has to come last, as the signatures cover that amount.
  sweep.addOutput({ lockingScript: new P2PKH().lock(HOUSE_ADDRESS), change: true })
  await sweep.fee(new SatoshisPerKilobyte(world.main.feePerKb))
  await sweep.sign()
  const { outputs } = world.main.accept(sweep.toUint8Array())
  // `satoshis` is what arrived, so the fee is already taken off, while `swept` counts the coins
  // that were spent.
  return { gifts: { satoshis: sumOf(outputs), swept: coins.length } }
}

export function setBudget(world: World, seat: number, sats: unknown) {
  mayAct(seat)
  // Zero is a valid budget and leaves nothing for today.
  if (!Number.isSafeInteger(sats) || Number(sats) < 0)
    throw new Refused(400, { error: 'A budget is a number of sats.' })
  world.apps.founders.budget = Number(sats)
  return { dailyBudget: world.apps.founders.budget }
}

function mayAct(seat: number): void {
  if (seat > 1) throw new Refused(403, { error: 'Only #0 and #1 may do that.' })
}
