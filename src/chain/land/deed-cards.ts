// Deed cards: inscriptions of a deed's picture. Whoever holds the card holds the deed.
import { toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { mapLimited } from '#common/map-limited.ts'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import type { DeedCardsResult } from '#common/types/facade-assets.ts'
import { retryWhileBusy } from '#reader/while-busy.ts'
import { orderInscription, sendInscriptionOrder } from '../scripts/inscriptions/sponsored.ts'
import { inscriptionScriptHex } from '../scripts/inscriptions/write.ts'
import type { RecordSigner } from '../scripts/signed-record.ts'
import { identityAddressOf } from './identity.ts'
import { cardsOnTheirWay } from './on-its-way.ts'
import { deedRecord, groupsOf, payGroups, type TellLand } from './pay-groups.ts'
import type { LandPayer } from './payer.ts'
import { deedPicture, deedPictures, foundedBy } from './reader.ts'

const CARDS_PER_TRANSACTION = 50
const PICTURES_AT_ONCE = 100
/**
 * Only the message for a wallet that is short of coins uses this: for 10 cards it names about
 * 4,500 sats.
 */
const ABOUT_SATS_PER_CARD = 450

/**
 * Both ways of inscribing a card use these labels, the order sent to the reader and the output
 * that the holder pays for, so a card carries the same ones either way.
 */
const labelsOf = (parcel: string) => ({
  app: 'morvik',
  type: 'ord',
  p: 'morvik-deed',
  parcel,
  collection: 'Grand Velmora',
  subType: 'collectionItem',
})

/**
 * Asks the network to inscribe the card of a parcel's deed, and returns the card's txid. If a card is already on its
 * way, returns that card's txid, or throws if nobody knows the txid yet.
 */
export async function inscribeDeed(
  reader: string,
  signer: RecordSigner,
  toAddress: string,
  parcel: string,
): Promise<string> {
  // Notes are kept by the signer's identity address, not by `toAddress`, so asking again with
  // another receiving address still finds the first card.
  const way = cardsOnTheirWay(await identityAddressOf(signer))
  const before = way.all().get(parcel)
  // No note gives undefined, a known card its txid, and an unknown outcome an empty text. The
  // empty text is falsy, so it needs its own check below, or a second card would be ordered.
  if (before) return before
  if (before === '')
    throw new Failure('busy', `The card of plot ${parcel} is on its way. The network has not listed it yet.`)
  const svg = utf8(await retryWhileBusy(() => deedPicture(reader, parcel)))
  // Sign one order for all tries: a lost answer must not make a second card.
  const order = await orderInscription(signer, { toAddress, svg, map: labelsOf(parcel) })
  const txid = await retryWhileBusy(() => sendInscriptionOrder(reader, order, 'the house did not inscribe the deed'))
  // The card is inscribed by now, so `sent` ignores a device that has no room for the note. A note
  // that fits lasts an hour, and until then another call returns the same txid.
  way.sent([parcel], txid)
  return txid
}

/** The locking script (hex) of a card that its holder pays for. */
function deedCardScript(address: string, parcel: string, svg: string): string {
  // The hash below must be that of the very bytes that are inscribed, so both use this one array.
  const picture = utf8(svg)
  return inscriptionScriptHex(address, 'image/svg+xml', picture, {
    ...labelsOf(parcel),
    libraryId: '9d32b88fa2ac2e4bfeb7dc0e4fff1bda',
    collectionId: 'quenrix-deeds-v1',
    name: `Deed of land · ${parcel}`,
    sha256: toHex(sha256(picture)),
  })
}

/**
 * Spreading this copies the object but shares its arrays, so a caller must not push to the arrays
 * of a result.
 */
export const NO_CARDS: DeedCardsResult = { drawn: [], waiting: [], missing: [], failed: [], txids: [], fee: 0 }

/**
 * Inscribes the missing cards of those parcels that the identity founded. Cards that are on their way are not made
 * again.
 */
export async function drawDeedCards(
  reader: string,
  signer: RecordSigner,
  payer: LandPayer,
  asked: readonly string[],
  tell: TellLand,
  refresh = true,
): Promise<DeedCardsResult> {
  const identity = await identityAddressOf(signer)
  const founded = await foundedBy(reader, identity)
  const way = cardsOnTheirWay(identity)
  // Cards that the reader lists by now need no note any more. `flatMap` adds an id as it is and
  // drops the empty arrays.
  way.over([...founded].flatMap(([id, { hasCard }]) => (hasCard ? id : [])))
  const drawnBefore = way.all()
  // Comparing with false also leaves out parcels that this identity did not found, for which the
  // lookup gives undefined. Trimming comes first, so "1.2" and " 1.2" count as one.
  const bare = [...new Set(asked.map((id) => id.trim()))].filter((id) => founded.get(id)?.hasCard === false)
  const parcels = bare.filter((id) => !drawnBefore.has(id))
  const waiting = bare.filter((id) => drawnBefore.has(id))
  if (parcels.length === 0) return { ...NO_CARDS, waiting }
  const address = await payer.receiveAddress()
  // `foundParcels` passes false because it has already refreshed the coins in the same run.
  if (refresh) await payer.refresh()

  const pictures = await drawPictures(reader, parcels, tell)
  // A parcel without a picture is reported as missing and left out of the payment; the others go
  // ahead.
  const missing = parcels.filter((id) => !pictures.has(id))
  const cards = [...pictures]
  if (cards.length === 0) return { ...NO_CARDS, waiting, missing }

  // All records are signed before the first payment, so if signing fails for one group, nothing is
  // paid for any of them.
  const groups = await Promise.all(
    groupsOf(cards, CARDS_PER_TRANSACTION).map(async (group) => {
      const ids = group.map(([id]) => id)
      // Each card is an output of 1 satoshi to the payer's own address. The cards keep the order
      // of `ids`, and the signed record comes after them.
      const scripts = group.map(([id, svg]) => ({ lockingScript: deedCardScript(address, id, svg), satoshis: 1 }))
      return { parcels: ids, outputs: [...scripts, await deedRecord(signer, { parcels: ids, cards: 0 })] }
    }),
  )
  const total = cards.length
  const step = (done: number, said: string) => tell({ phase: 'land', stage: 'cards', done, total, said })
  const many = counted(total, 'deed card')
  step(0, `Inscribing ${many} in ${counted(groups.length, 'transaction')}`)
  const { paid, unsure, ...rest } = await payGroups(reader, payer, groups, {
    way,
    tell: (done, said) => step(done, `Inscribing deed cards: ${said}`),
    short: (why) =>
      `Inscribing ${many} needs about ${groupDigits(total * ABOUT_SATS_PER_CARD)} sats for the network. ${why}`,
  })
  step(paid.length, `${counted(paid.length, 'deed card')} inscribed`)
  // Cards whose payment has an unknown outcome count as waiting, not as failed, since they may
  // still appear.
  return { drawn: paid, waiting: [...waiting, ...unsure], missing, ...rest }
}

async function drawPictures(reader: string, parcels: string[], tell: TellLand): Promise<Map<string, string>> {
  const total = parcels.length
  const step = (done: number, said: string) => tell({ phase: 'land', stage: 'drawing', done, total, said })
  step(0, `Drawing ${counted(total, 'deed card')}`)
  let done = 0
  const drawn = await mapLimited(groupsOf(parcels, PICTURES_AT_ONCE), 2, async (group) => {
    const pictures = await deedPictures(reader, group)
    // Counts the parcels asked about, not the pictures received, so the progress reaches the total
    // even if some pictures are missing.
    done += group.length
    step(done, `Drawing deed cards: ${groupDigits(done)} of ${groupDigits(total)}`)
    return pictures
  })
  return new Map(drawn.flatMap((pictures) => [...pictures]))
}
