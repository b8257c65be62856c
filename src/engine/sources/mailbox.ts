// Makes sure once a day that others can find the wallet's message box.
import { bumpFromJungleBus } from '#chain/explorer/jungle-bus.ts'
import { type AdvertiseResult, type AdvertisingWallet, advertiseMailbox, sameHost } from '#chain/mailbox/advertise.ts'
import type { ProofChain } from '#chain/provenance/build.ts'
import { proofOf } from '#chain/provenance/prove-ancestry.ts'
import { now, timeSince } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { MailboxAd } from '#common/types/wallet-file.ts'
import { MAILBOX_AD_MS, UNMINED_MS } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { wholeUnlessLarge } from '../payments/outlines-first.ts'

/**
 * Advertises the message box, if others can't find it yet. Returns null if that was checked less than a day ago. `save`
 * writes the wallet file, so that an advertisement is not paid for twice.
 */
export async function advertiseMailboxDaily(
  wallet: MasterWallet,
  host: string,
  appWallet: AdvertisingWallet,
  save: () => Promise<unknown>,
  { force = false }: { force?: boolean } = {},
): Promise<AdvertiseResult | null> {
  const recordHere = (): MailboxAd | null => {
    const record = wallet.mailboxAd()
    return record && sameHost(record.host, host) ? record : null
  }
  if (!force && now() - (recordHere()?.checked ?? 0) < MAILBOX_AD_MS) return null
  const answer = await advertiseMailbox(host, {
    wallet: appWallet,
    chain: wallet.chainForProof(),
    kept: wallet.mailboxAd(),
    keep: async (record) => {
      wallet.saveMailboxAd(record)
      await save()
    },
  })
  wallet.saveMailboxAd({ ...(recordHere() ?? { host }), checked: now(), state: answer.state })
  return answer
}

/** When each transaction was last found to be in no block. */
const unmined = new Map<string, number>()

/** How many proofs of one payment are read from the explorer before JungleBus is asked. */
const FROM_EXPLORER = 3

/**
 * Reads the proofs for one payment. If it needs many, most come from JungleBus, because the explorer only gives two or
 * three in a second. The explorer still gives those that JungleBus lacks, and all others once JungleBus has failed.
 */
function proofReader({ woc, net }: MasterWallet): ProofChain['bump'] {
  let asked = 0
  let hasJungleBus = net === 'main'
  const fromJungleBus = async (txid: string): Promise<string | null> => {
    try {
      const proof = await bumpFromJungleBus(txid)
      if (proof) proofOf(txid, proof)
      return proof
    } catch {
      hasJungleBus = false
      return null
    }
  }
  return async (txid) => (++asked > FROM_EXPLORER && hasJungleBus ? await fromJungleBus(txid) : null) ?? woc.bump(txid)
}

/**
 * Reads transactions, and the proofs that they are in a block. If one was in no block a few minutes ago, it is not
 * asked about again but proven by what it spends. Otherwise, each of several payments in a row would take longer than
 * the one before. Without `withFiles`, transactions that carry large files can't be read.
 */
export function chainForProof(wallet: MasterWallet, withFiles = true): ProofChain {
  const read = proofReader(wallet)
  return {
    rawTx: async (txid) => {
      const raw = await (withFiles ? wallet.woc.rawTx(txid) : wholeUnlessLarge(wallet, txid))
      if (raw === null) throw new Failure('refused', `${txid} carries a large file.`)
      return raw
    },
    bump: async (txid) => {
      if (timeSince(unmined.get(txid) ?? 0) < UNMINED_MS) return null
      const proof = await read(txid)
      if (proof === null) unmined.set(txid, now())
      return proof
    },
  }
}
