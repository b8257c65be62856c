// Land, and the cards of its deeds. Each export is a member of the wallet group.
import { drawDeedCards as drawCards, inscribeDeed } from '#chain/land/deed-cards.ts'
import { foundParcel as found, foundParcels as foundMany } from '#chain/land/found-parcels.ts'
import type { LandPayer } from '#chain/land/payer.ts'
import { signerOf } from '#chain/scripts/signed-record.ts'
import { within } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import type { DeedCardsResult, FoundingResult } from '#common/types/facade-assets.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { askedNow } from '#engine/payments/with-coins.ts'
import { changesOf } from '../../changes.ts'
import { tellProgress } from '../../progress.ts'
import { readBehind } from '../../reading/auto-refresh.ts'
import { requireIdentityKey, requireWallet } from '../../session.ts'
import { runAndSave } from '../with-state.ts'

/** How long to wait for the wallet's coins to be read. */
const READ_MS = 25_000

const addressOf = async (engine: MasterWallet, sourceId?: string): Promise<string> =>
  (await engine.receiveAddress(sourceId)).address

function payerOf(engine: MasterWallet): LandPayer {
  const asked = askedNow(engine)
  return {
    receiveAddress: () => addressOf(engine, asked.front),
    payScripts: (outputs, onSigned) => engine.sendToScripts(outputs, { asked, onSigned }),
    isFollowed: (txid) => engine.ourPays.has(txid),
    refresh: () => coinsRead(engine),
    payMany: (payments, options) => engine.payMany(payments, { ...options, asked }),
  }
}

/** Reads all wallets. Resolves at the first news or when the read ends, and at the latest after 25 seconds. */
function coinsRead(engine: MasterWallet): Promise<void> {
  const read = new Promise<void>((resolve) => {
    const tellChange = changesOf(engine)
    const onUpdate = () => {
      tellChange()
      resolve()
    }
    engine.refresh(tellProgress, undefined, { ...readBehind(engine), onUpdate }).then(resolve, () => resolve())
  })
  return within(READ_MS, read, undefined)
}

/** Founds a parcel. `most` is the price in satoshis that the user agreed to. */
export async function foundParcel(
  parcel: string,
  most?: number,
): Promise<{ record: string; parcel: string; paid: number }> {
  const signer = signerOf(requireIdentityKey())
  return runAndSave('deed', (engine) =>
    found(hosts.fallbackReader, signer, payerOf(engine), String(parcel ?? ''), most),
  )
}

const texts = (parcels: unknown): string[] => (Array.isArray(parcels) ? parcels.map(String) : [])

/**
 * Founds parcels. Also draws their deed cards, unless `cards` is false. `most` is how many satoshis the user agreed to
 * for all parcels.
 */
export async function foundParcels(
  parcels: string[],
  { cards, most }: { cards?: boolean; most?: number } = {},
): Promise<FoundingResult> {
  const signer = signerOf(requireIdentityKey())
  return runAndSave('deeds', (engine) =>
    foundMany(hosts.fallbackReader, signer, payerOf(engine), texts(parcels), tellProgress, cards !== false, most),
  )
}

export async function drawDeedCards(parcels: string[]): Promise<DeedCardsResult> {
  const signer = signerOf(requireIdentityKey())
  return runAndSave('deeds', (engine) =>
    drawCards(hosts.fallbackReader, signer, payerOf(engine), texts(parcels), tellProgress),
  )
}

/** Asks the network to inscribe the missing card of a deed. */
export async function claimDeedCard(asked: string): Promise<{ card: string; parcel: string }> {
  const signer = signerOf(requireIdentityKey())
  const parcel = String(asked ?? '').trim()
  const address = await addressOf(requireWallet())
  return { card: await inscribeDeed(hosts.fallbackReader, signer, address, parcel), parcel }
}
