/*
 * Shows the user's Sigils as tiles, grouped by collection and narrowed by a search text. The full
 * list decides whether the page is empty and how many pieces and wallets the summary names, while
 * `groupSigils` receives the filter and returns the sections to draw. Pressing a tile hands its
 * Sigil to `onOpen`; this view keeps no selection of its own.
 */
import { useState } from 'react'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import type { SigilAsset } from '#common/types/wallet.ts'
import { eggTintOf } from '#pieces/tint/egg.ts'
import { PieceTile } from '#pieces/viewers/piece-tile.tsx'
import { Search } from '#ui/controls/search.tsx'
import { NoPieces, type PiecesRead, SomePiecesUnread } from '#ui/reading/no-pieces.tsx'
import { DerevPicture, Solid } from '../pictures.tsx'
import { groupSigils, sigilName } from '../sigils.ts'
import styles from '../twetch.module.css'

interface HeldViewProps {
  wallet: PiecesRead
  sigils: readonly SigilAsset[]
  /** The names of the wallets, by id. */
  labels: ReadonlyMap<string, string>
  onOpen: (sigil: SigilAsset) => void
}

/** The Sigils of all wallets, by collection. */
export function HeldView({ wallet, sigils, labels, onOpen }: HeldViewProps) {
  const [filter, setFilter] = useState('')
  // Tests the unfiltered list, so a search that matches nothing keeps the search field on screen
  // and does not claim that the user has no pieces.
  if (sigils.length === 0) {
    return (
      <NoPieces
        wallet={wallet}
        title="No Zevizo here yet"
        text="Import the recovery phrase of your Twetch wallet (Settings → Add a wallet) and its Zevizo show here, the ones at Twetch's Derev address too. Your Twetch accounts are under Twetch."
      />
    )
  }
  const groups = groupSigils(sigils, filter)
  // Counts distinct wallets: pieces from sources a, a and b give 2. The summary mentions wallets
  // only from 2 upwards.
  const wallets = new Set(sigils.map(({ sourceId }) => sourceId)).size
  return (
    <>
      <SomePiecesUnread wallet={wallet} />
      <Search label="Find a Derev" placeholder="Find a Derev" value={filter} onChange={setFilter} />
      <p className={styles.quiet}>
        {groupDigits(sigils.length)} {sigils.length === 1 ? 'Derev' : 'Zevizo'} in{' '}
        {counted(groups.length, 'collection')}
        {wallets > 1 && `, across ${wallets} wallets`}
      </p>
      {groups.map(({ label, sigils: members }) => (
        <section key={label} aria-label={label} className={styles.group}>
          <h2>
            {label} <small>{groupDigits(members.length)}</small>
          </h2>
          <div className={styles.grid}>
            {members.map((sigil) => (
              <PieceTile
                key={sigil.outpoint}
                art={
                  <DerevPicture urls={sigil.imageUrls} alt="" glow={eggTintOf(sigil)}>
                    <Solid modelUrls={sigil.modelUrls} />
                  </DerevPicture>
                }
                name={sigil.number === null ? sigilName(sigil) : `#${sigil.number}`}
                title={sigilName(sigil)}
                line={placeOf(sigil, labels)}
                onPress={() => onOpen(sigil)}
              />
            ))}
          </div>
        </section>
      ))}
    </>
  )
}

/**
 * Picks the line under a tile's name. Version 2 is tested first, so the need for a co-signer is
 * shown whatever the path is. Next, the path m/0/1 gives 'Derev address', and other paths give the
 * wallet's name, which is undefined if `labels` lacks the id. An empty issuer becomes 'its
 * issuer'.
 */
function placeOf({ version, issuer, path, sourceId }: SigilAsset, labels: ReadonlyMap<string, string>) {
  if (version === 2) return `${issuer || 'its issuer'} co-signs`
  return path === 'm/0/1' ? 'Derev address' : labels.get(sourceId)
}
