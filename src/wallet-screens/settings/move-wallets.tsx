/*
 * Lists the wallets that can be emptied into the identity wallet, with one button for coins and
 * one for assets in each row. A press runs a task through the desk's perform, hands the wallet
 * state that comes back to onState, and returns the sentence that the user sees. Task names
 * contain the wallet's id, so only the pressed button shows as busy while the others are disabled.
 */
import { Failure, isUnpaid } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { PublicSource } from '#common/types/wallet.ts'
import { Button } from '#ui/controls/button.tsx'
import { Details } from '#ui/lists/details.tsx'
import { Block } from './block.tsx'
import type { Desk } from './desk.ts'
import styles from './settings.module.css'

/** Lets the user move the money and the pieces of other wallets into their identity wallet. */
export function MoveWallets({ desk }: { desk: Desk }) {
  const { sources, settings } = desk.state
  // The identity wallet is the target, so it cannot be a source too. Native wallets are left out
  // as well.
  const others = sources.filter(({ id, role }) => role !== 'native' && id !== settings.identitySourceId)
  // With nothing to move from, the whole row is absent from the settings.
  if (others.length === 0) return null
  return (
    <Details row name="Move into your Quenrix wallet">
      <Block
        alone
        title="Move into your Quenrix wallet"
        hint="Sweep the balance of an imported wallet into your identity wallet. Ordinals and Sigil assets are reported rather than moved, since they need their own transfers."
      >
        <ul className={styles.rows}>
          {others.map((source) => (
            <WalletRow key={source.id} source={source} desk={desk} />
          ))}
        </ul>
      </Block>
    </Details>
  )
}

/** Throws the error of a failed move. If some pieces may have moved all the same, the message says so. */
function lostAnswer(cause: unknown): never {
  // An error that isUnpaid recognises passes through unchanged, without the warning about a
  // possible move.
  if (isUnpaid(cause)) throw cause
  const text = 'The last of them may have moved. Look at your activity before you move them again.'
  // The first error stays attached as the cause.
  throw new Failure('outcome-unknown', text, { cause })
}

function WalletRow({ source: { id, label }, desk }: { source: PublicSource; desk: Desk }) {
  const { state, busy, running, perform, onState } = desk
  // There may be no balance for this wallet yet. Then the amount stays blank, pieces is 0, and
  // both buttons are disabled.
  const balance = state.balances.find(({ sourceId }) => sourceId === id)
  const pieces = balance?.ordinalCount ?? 0

  const moveCoins = () =>
    perform(`coins ${id}`, async () => {
      const moved = await window.quenrix.wallet.migrate(id)
      // The new state comes first, so the balances on screen are up to date when the note appears.
      onState(moved.state)
      const left = moved.leftBehind.length > 0 ? ` Still there: ${moved.leftBehind.join(', ')}.` : ''
      return `Moved ${groupDigits(moved.satoshisMoved)} satoshis.${left}`
    })
  const movePieces = () =>
    perform(`pieces ${id}`, async () => {
      // lostAnswer never returns, so the lines below run only after a real answer. The rest object
      // keeps what is left of that answer, including the new state.
      const { moved, leftBehind, ...now } = await window.quenrix.wallet.migrateAssets(id).catch(lostAnswer)
      onState(now.state)
      // The order of these cases matters: pieces left behind are named first, whatever the count
      // of moved ones. With moved 0 and nothing left behind, the next line answers instead.
      if (leftBehind.length > 0) return `Left where they were: ${leftBehind.join('; ')}.`
      if (moved === 0) return 'Nothing in that wallet can be moved with a plain key.'
      return `Moved ${groupDigits(moved)} ${moved === 1 ? 'asset' : 'assets'}.`
    })
  return (
    <li>
      <span>
        <b>{label}</b>
        <small>{balance && `${groupDigits(balance.spendable)} satoshis ready to move`}</small>
      </span>
      <span className={styles.row}>
        <Button
          aria-label={`Move coins of ${label}`}
          busy={running === `coins ${id}`}
          disabled={busy && running !== `coins ${id}` ? true : !balance?.spendable}
          onClick={moveCoins}
        >
          Move coins
        </Button>
        <Button
          title="Moves every plain-key ordinal in this wallet to your Quenrix address, in batches. Sigils and tokens stay."
          aria-label={`Move assets (${pieces}) of ${label}`}
          busy={running === `pieces ${id}`}
          disabled={busy && running !== `pieces ${id}` ? true : pieces === 0}
          onClick={movePieces}
        >
          Move assets ({groupDigits(pieces)})
        </Button>
      </span>
    </li>
  )
}
