// Buttons that open the block explorer where a player's numbers are on chain.
import { explorerTxUrl } from '#common/addresses/explorer-pages.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { useRead } from '#ui/use-read.ts'
import styles from './leaders.module.css'
import { answered, type ChainRecords, fetchWorldChain, fetchWorldChainOf } from './records.ts'

/** The explorer's page of a transaction, or of the transaction that made an outpoint. */
const outpointTxUrl = (outpoint: string): string => explorerTxUrl(outpoint.replace(/[._].*$/, ''))

/**
 * What one button needs; `linksOf` builds these and `ChainLink` draws them.
 */
interface Link {
  readonly label: string
  readonly hint: string
  /** An outpoint or a txid. */
  readonly to: string
}

/**
 * Takes both forms of `to`: an outpoint is cut at its first dot or underscore, so "abab_0" becomes
 * "abab", and a bare txid passes unchanged.
 */
export const ChainLink = ({ label, hint, to }: Link) => (
  <Pill title={hint} onClick={() => openExternalUrl(outpointTxUrl(to))}>
    {label} ↗
  </Pill>
)

/**
 * Builds the links in a fixed order and leaves out what the player doesn't have. `mine` changes
 * only the wording of the badge's hint.
 */
function linksOf({ live, badge, standing, tournaments }: ChainRecords, mine: boolean): Link[] {
  // Relies on the newest tournament being first in the list. For an empty list this is undefined,
  // and the last link is dropped.
  const [newest] = tournaments
  // One tournament gives "Block 7", three give "3 block tournaments"; either way the link goes to
  // the newest.
  const links: (Link | undefined)[] = [
    live && {
      label: 'Rank record',
      hint: 'The live rank record at its newest version: inscribed again on the same satoshi each time the rank moves',
      to: live.outpoint,
    },
    badge === undefined
      ? undefined
      : {
          label: 'Badge',
          hint: mine
            ? 'Your badge, sent to your wallet: it shows your rank as it is now'
            : 'Their badge, in their wallet: it shows their rank as it is now',
          to: badge,
        },
    standing && {
      label: 'Standings',
      hint: 'The standings record with the newest row of these numbers',
      to: standing.txid,
    },
    newest && {
      ...(tournaments.length === 1
        ? { label: `Block ${newest.block}`, hint: "The record that carried that block's tournament" }
        : { label: `${tournaments.length} block tournaments`, hint: `The newest: block ${newest.block}` }),
      to: newest.txid,
    },
  ]
  // Removes the gaps, so that an empty list means that nothing is on chain.
  return links.filter((link) => link !== undefined)
}

const NOTHING_YET = 'On chain: nothing yet.'
const NOTHING_OF_MINE = `${NOTHING_YET} Your numbers go with the next standings record once a block comes; a rank record and a badge of your own come at the first rank.`

/**
 * Keeps four outcomes apart: still loading, no answer, an answer with no records, and links. A
 * failed read must not claim that nothing is on chain.
 */
export function OnChainRankLinks({ addr, mine = false }: { addr: string; mine?: boolean }) {
  const read = useRead(addr, (address) => answered(fetchWorldChainOf(address)))
  if (read.state === 'loading') return <p className={styles.note}>On chain: …</p>
  if (!read.data) return <p className={styles.note}>On chain: the reader did not answer.</p>
  const links = linksOf(read.data, mine)
  // Only the player's own row explains how records come about.
  if (links.length === 0) return <p className={styles.note}>{mine ? NOTHING_OF_MINE : NOTHING_YET}</p>
  // The labels can serve as keys because the four kinds of link never share one.
  return (
    <div className={styles.links}>
      <span className={styles.note}>On chain:</span>
      {links.map((link) => (
        <ChainLink key={link.label} {...link} />
      ))}
    </div>
  )
}

/**
 * Says nothing while loading, after a failure or before the first record, since the note is only
 * an extra below the board.
 */
export function ChainStandingsNote() {
  const { data } = useRead('standings', fetchWorldChain)
  const latest = data?.standings.latest
  if (!latest) return null
  return (
    <div className={styles.links}>
      <span className={styles.note}>Every number here goes on chain once a block with play.</span>
      <ChainLink
        label="The newest standings"
        hint="The newest standings record: each names the one before it"
        to={latest}
      />
    </div>
  )
}
