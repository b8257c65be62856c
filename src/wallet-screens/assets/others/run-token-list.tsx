/*
 * Shows the RUN tokens once `read` has delivered them, and leaves the loading, failed and empty
 * states to `ReadView`. `runGroups` gathers the tokens by kind, and each group becomes one row
 * whose title and picture come from its first token, while the line and the amount are worked out
 * from the whole group. Groups of several tokens also get a list that tells which wallet holds
 * each one.
 */
import { groupDigits } from '#common/texts/numbers.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import type { RunToken } from '#common/types/facade-wallet.ts'
import { pictureUrlOf } from '#people/pictures/references.ts'
import { Row, Rows } from '#ui/lists/row.tsx'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { ReadView } from '#ui/read-view.tsx'
import type { Read } from '#ui/use-read.ts'
import type { WalletLook } from '../wallets.ts'
import styles from './others.module.css'
import { runAmount, runGroups, runLine, runTitle } from './run-groups.ts'
import { WalletMark } from './wallet-mark.tsx'

interface RunTokenListProps {
  /** How many RUN outputs the wallets hold. */
  held: number
  /**
   * `held` is known before this read ends, so it can fill the loading text. The rows themselves
   * depend only on the tokens that were read.
   */
  read: Read<RunToken[]>
  wallets: WalletLook
}

/** Lists the RUN tokens of the wallets, with the names that they have on chain. */
export const RunTokenList = ({ held, read, wallets }: RunTokenListProps) => (
  <ReadView
    read={read}
    failed="The RUN tokens did not load"
    loading={
      held === 1
        ? 'Reading your RUN token from the chain…'
        : `Reading your ${groupDigits(held)} RUN tokens from the chain…`
    }
    empty="No RUN tokens were found."
  >
    {(tokens) => (
      <>
        <small className={styles.help}>
          RUN tokens your wallets hold, named from the chain. Quenrix keeps them from being spent as coins, and does not
          move them.
        </small>
        <Rows label="RUN tokens">
          {runGroups(tokens).map((group) => (
            <Group key={group[0]?.outpoint} group={group} wallets={wallets} />
          ))}
        </Rows>
      </>
    )}
  </ReadView>
)

/**
 * Draws one kind of token. Three fungible tokens of one origin with amounts 5, 7 and 8 and no
 * decimals give one row with their sum, 20, and below it three entries with their own amounts. A
 * single token gets the row alone, since a list would only repeat it.
 */
function Group({ group, wallets }: { group: readonly RunToken[]; wallets: WalletLook }) {
  const [first] = group
  // `runGroups` makes no empty groups, but the type allows one, and everything below reads from
  // `first`.
  if (!first) return null
  // Only show pictures that are on chain ("b://"). Other addresses could lead to a server of the token's maker.
  const picture = /^b:\/\//.test(first.picture ?? '') ? pictureUrlOf(first.picture) : null
  // Without a usable picture the row shows the token's emoji, or a sign that differs for fungible
  // tokens and collectibles. `||` is used for the emoji and the label so that an empty text also
  // falls back.
  return (
    <>
      <Row
        picture={
          picture ? (
            <StrangersPicture className={styles.run} src={picture} alt="" loading="lazy" referrerPolicy="no-referrer" />
          ) : (
            <span className={styles.glyph}>{first.emoji || (first.fungible ? '◎' : '◆')}</span>
          )
        }
        title={runTitle(first)}
        line={runLine(group)}
        side={runAmount(group)}
      />
      {group.length > 1 && (
        <li>
          <ul className={styles.each}>
            {group.map(({ outpoint, sourceId, label, amountText }) => (
              <li key={outpoint}>
                <WalletMark colour={wallets.colourOf(sourceId)} />
                {label || shortMiddle(outpoint, 10, 6)} · {wallets.nameOf(sourceId)}
                {amountText && ` · ${amountText}`}
              </li>
            ))}
          </ul>
        </li>
      )}
    </>
  )
}
