// Steps in which the app reads the chain, or the chain changes.
import { toHex } from '#common/bytes.ts'
import { codeOf } from '#common/errors.ts'
import type { Tx } from '../../../../network/ledger/records.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { stranger } from '../../payments/on-chain.testing.ts'
import { otherDevice, reopen, save } from '../people.testing.ts'
import { MINUTE, noteFor, one, pass, type Run, type Steps, somebody } from '../run.testing.ts'
import { pay } from './payments.testing.ts'

async function payFromElsewhere(run: Run, wallet: MasterWallet): Promise<void> {
  const to = await stranger()
  const note = noteFor(run, null, to)
  try {
    note.txid = (await wallet.send({ to, satoshis: note.satoshis })).txid
  } catch (error) {
    if (codeOf(error) !== 'outcome-unknown') note.told = 'not sent'
  }
}

/** Whether a transaction is less than an hour old. In these tests, older ones are never dropped or replaced. */
const isYoung = ({ takenAt }: Tx): boolean => Date.now() - takenAt < 60 * MINUTE

export const CHAIN: Steps = {
  'one looks': (run) => {
    const options = [{}, { background: true }, { full: true, coins: 'moved' as const }]
    return somebody(run).wallet.refresh(undefined, undefined, one(run, options))
  },
  'the wallet looks after its payments': (run) => somebody(run).wallet.checkOurPays(),
  'the app is closed and opened': (run) => reopen(somebody(run)),
  'blocks are taken back while the app is closed': (run) =>
    reopen(somebody(run), () => run.network.main.reorganise(1 + run.next(2))),
  'another device pays from the same coins': async (run) => {
    const person = somebody(run)
    const other = await otherDevice(person)
    await payFromElsewhere(run, other)
    save(other)
    other.close()
  },
  'another branch takes a double spend while the app is closed': async (run) => {
    const person = somebody(run)
    const other = await otherDevice(person)
    const to = await stranger()
    const note = noteFor(run, null, to)
    const outputs = [{ lockingScript: toHex(run.network.main.lockOf(to)), satoshis: note.satoshis }]
    const rival = await other.prepareToScripts(outputs).catch(() => null)
    other.close()
    await pay(run, person)
    if (run.next(2) === 0) run.network.main.mine()
    if (run.next(2) === 0) {
      // In some runs, the wallet first sees that the chain has taken its payment.
      pass(5)
      await person.wallet.checkOurPays()
    }
    // The double spend can only replace payments that are unconfirmed or in the newest block.
    const canWin = rival?.tx.inputs.every(({ sourceTXID = '', sourceOutputIndex }) => {
      const output = run.network.main.tx(sourceTXID)?.outputs[sourceOutputIndex]
      const spender = output?.spentBy?.tx
      return output && (!spender || (isYoung(spender) && (!spender.block || spender.block === run.network.main.tip)))
    })
    await reopen(person, () => run.network.main.reorganise(1, rival && canWin ? [rival.tx.toHex()] : []))
  },
  'no miner keeps a payment': async (run) =>
    run.network.main.drop(one(run, run.network.main.waiting.filter(isYoung))?.txid ?? ''),
  'the app stays closed for a day': async (run) => {
    // First wait until both people's wallets have read the chain: no real read would last a day.
    for (const { wallet } of run.people) await wallet.settled()
    await reopen(somebody(run), () => pass(run.next(30) * 60))
  },
  'a block comes': async ({ network }) => void network.main.mine(),
  'time passes': async ({ next }) => pass(next(12)),
}
