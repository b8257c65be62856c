/*
 * Shows a dialog for one market piece, from two sources. Picture, traits and rank come from the
 * `token` passed in and appear at once, while owner, price and outpoint wait for a separate
 * request for that piece. The collection's circulation serves as the base for both the rank and
 * the share of each trait.
 */
import { groupDigits } from '#common/texts/numbers.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import type { MarketCollection, MarketToken, MarketTokenDetail } from '#common/types/twetch-market.ts'
import { eggTintOf } from '#pieces/tint/egg.ts'
import { TaskDialog } from '#ui/dialogs/task-dialog.tsx'
import { Facts } from '#ui/lists/facts.tsx'
import { Price } from '#ui/money/price.tsx'
import { useRead } from '#ui/use-read.ts'
import { LargeView, Traits } from '../pictures.tsx'
import { traitShare } from '../sigils.ts'
import styles from '../twetch.module.css'

interface TokenDetailProps {
  collection: MarketCollection
  token: MarketToken
  onClose: () => void
}

/** Shows a piece that the user does not hold, as Twetch's market describes it. */
export function TokenDetail({ collection, token, onClose }: TokenDetailProps) {
  const { id, circulating } = collection
  const { number, name, rarity, rank, attributes, pictureUrls, modelUrls } = token
  // The key holds both id and number, because a number alone repeats across collections.
  const answer = useRead({ id, number }, (asked) => window.quenrix.wallet.twetchMarket('token', asked.id, asked.number))
  // With no answer yet, or none at all, both are undefined and their rows are left out; only the
  // owner row is always there.
  const { priceSats, outpoint } = answer.data ?? {}
  return (
    <TaskDialog title={name} onClose={onClose}>
      <LargeView
        name={name}
        pictureUrls={pictureUrls}
        modelUrls={modelUrls}
        glow={eggTintOf({ marketCollection: id, attributes })}
      />
      <p className={styles.under}>
        {[collection.name, rarity, rank && `rank ${groupDigits(rank)} of ${groupDigits(circulating)}`]
          .filter(Boolean)
          .join(' · ')}
      </p>
      <Traits traits={attributes.map((trait) => ({ ...trait, share: traitShare(trait.count, circulating) }))} />
      <Facts
        rows={{
          Owner: answer.state === 'loading' ? 'asking Twetch…' : ownerText(answer.data),
          ...(priceSats && {
            'For sale': (
              <>
                <Price sats={priceSats} /> on Twetch
              </>
            ),
          }),
          ...(outpoint && { Outpoint: shortMiddle(outpoint.replace(':', '.'), 10, 4) }),
        }}
      />
    </TaskDialog>
  )
}

/**
 * Prefers the Twetch user, then the bare address, then 'not known', which also covers a missing
 * detail. An owner with id 7 and an empty name reads 'user #7', because `||` replaces empty text
 * too.
 */
function ownerText(detail: MarketTokenDetail | null | undefined): string {
  if (detail?.owner) return `${detail.owner.name || 'user'} #${detail.owner.id}`
  return detail?.ownerAddress ? shortMiddle(detail.ownerAddress, 10, 6) : 'not known'
}
