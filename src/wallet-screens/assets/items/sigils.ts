/*
 * Turns each Sigil into an `AssetItem` for the list and the detail view, in the order given. The
 * plain fields are worked out at once, while `looks` and `detail` are functions, so the glow and
 * the rows are computed only when a caller asks for them. The version decides both `transferable`
 * and the wording of the transfer row, so the two must change together.
 */
import type { SigilAsset } from '#common/types/wallet.ts'
import { eggTintOf } from '#pieces/tint/egg.ts'
import { type AssetItem, detailRows, groupLabel } from './item.ts'

/** The items for Sigils, which are collectibles with an issuer. Only version 1 can be sent without the issuer. */
export const sigilItems = (sigils: readonly SigilAsset[], walletName: (id: string) => string): AssetItem[] =>
  sigils.map((sigil) => {
    const { outpoint, txid, number, series, version, sourceId, attributes, collectionId = null } = sigil
    // An empty `imageUrls` falls back to the single `imageUrl`. If that is missing too,
    // `filter(Boolean)` drops the empty text, so the list is empty and `reference` becomes ''. A
    // last address ending in "art/cat.png" gives the reference "cat.png".
    const imageUrls = sigil.imageUrls.length > 0 ? sigil.imageUrls : [sigil.imageUrl ?? ''].filter(Boolean)
    const wallet = walletName(sourceId)
    return {
      key: outpoint,
      txid,
      name: sigil.name || `#${number ?? '?'}`,
      collection: groupLabel(sigil.seriesName || `Series ${series ?? 'unknown'}`),
      collectionId,
      contentType: 'image/png',
      reference: imageUrls[0]?.split('/').at(-1) ?? '',
      sourceId,
      wallet,
      attributes,
      transferable: version === 1,
      looks: () => ({ imageUrls, modelUrls: sigil.modelUrls, glow: eggTintOf(sigil) }),
      detail: () =>
        detailRows([
          ['Outpoint', outpoint],
          ['Number', number],
          ['Series', series],
          ['Description', sigil.description],
          ['Protocol', `Sigil v${version}`],
          [
            'Transfer',
            version === 1
              ? 'Your key alone: its collection id is public, on chain'
              : `${sigil.issuer ?? 'The issuer'} must co-sign`,
          ],
          ['Collection id', version === 1 && collectionId],
          ['Address', sigil.address],
          ['Wallet', wallet],
        ]),
    }
  })
