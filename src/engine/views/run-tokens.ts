// Names the RUN tokens among the outputs that the indexer could not name.
import { runAmount } from '#chain/scripts/run/amount.ts'
import { type Jig, RunReader } from '#chain/scripts/run/run-reader.ts'
import { mapLimited } from '#common/map-limited.ts'
import type { RunToken } from '#common/types/facade-wallet.ts'
import type { UnknownOutput } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'

const GUESS = /^RUN token(?: · (.+))?/
const AT_ONCE = 3

/** The RUN tokens held, read from their history on the chain. A token that was read in full is not read again. */
export async function runTokens(wallet: MasterWallet): Promise<RunToken[]> {
  wallet.runReader ??= new RunReader((txid) => wallet.woc.rawTx(txid, 'later'))
  const reader = wallet.runReader
  return mapLimited(
    wallet.unknown.filter(({ guess }) => GUESS.test(guess ?? '')),
    AT_ONCE,
    async (output) => {
      const known = wallet.runNamed.get(output.outpoint)
      if (known) return known
      const jig = await reader.jig(`${output.txid}_o${output.vout}`)
      const token = describe(output, jig)
      if (!jig.isPartial) wallet.runNamed.set(output.outpoint, token)
      return token
    },
  )
}

function describe(output: UnknownOutput, { app, code, amount, label }: Jig): RunToken {
  const { outpoint, txid, vout, satoshis, address, sourceId, guess } = output
  return {
    outpoint,
    txid,
    vout,
    satoshis,
    address,
    sourceId,
    app: app ?? GUESS.exec(guess ?? '')?.[1] ?? null,
    className: code?.name ?? null,
    title: code?.title ?? null,
    symbol: code?.symbol ?? null,
    decimals: code?.decimals ?? null,
    emoji: code?.emoji ?? null,
    about: code?.about ?? null,
    picture: code?.picture ?? null,
    origin: code?.origin ?? null,
    fungible: code?.fungible ?? false,
    amount,
    amountText: runAmount(amount, code?.decimals ?? null),
    label,
  }
}
