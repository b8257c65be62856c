/*
 * Reads what the pocket holds, then shows the holdings, an address for filling it and a form for
 * moving things out. The form sends the ticked kinds to one chosen wallet and lists what moved and
 * why anything stayed. A successful move triggers a new read, so the holdings are brought up to
 * date. While a move runs, the form reports this upwards to mark the surrounding sheet as busy.
 */
import { useState } from 'react'
import { formatBsv } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import type { PocketLook, PocketMoved } from '#common/types/facade-assets.ts'
import type { PublicSource } from '#common/types/wallet.ts'
import { QrAddressCard } from '#ui/coins/qr-address-card.tsx'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Select } from '#ui/controls/field.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import styles from './pocket.module.css'

interface PocketDialogProps {
  /** The user's wallets, without the posting pocket. */
  wallets: readonly PublicSource[]
  onClose: () => void
}

/**
 * Shows the posting pocket, a small wallet that pays for anonymous posts. The user can fill it here, or move what it
 * holds to another wallet.
 */
export default function PocketDialog({ wallets, onClose }: PocketDialogProps) {
  // Kept up here because the sheet needs it, while the move itself runs deep inside the card.
  const [moving, setMoving] = useState(false)
  return (
    <Sheet title="Your posting pocket" busy={moving} onClose={onClose}>
      <PocketCard wallets={wallets} onMoving={setMoving} />
    </Sheet>
  )
}

/** The content of the pocket's dialog, without the sheet around it. */
export function PocketCard({
  wallets,
  onMoving,
}: Pick<PocketDialogProps, 'wallets'> & { onMoving: MoveOutProps['onMoving'] }) {
  // The form gets `again` from this read and calls it after a move.
  const pocket = useRead('pocket', () => window.quenrix.wallet.pocketLook())
  return (
    <ReadView read={pocket} loading="Looking into the pocket…" empty="This wallet has no posting pocket.">
      {(look) =>
        look && (
          <div className={styles.pocket}>
            <Holdings look={look} />
            <QrAddressCard
              what="Posting pocket"
              address={look.address}
              note="To fill it, send it a little BSV: a few hundred sats is many posts. Anyone who reads the chain can see which wallet that came from. To post without a name, fill it from one that nobody knows to be yours."
            />
            <MoveOut look={look} wallets={wallets} onMoving={onMoving} onMoved={pocket.again} />
          </div>
        )
      }
    </ReadView>
  )
}

/**
 * Lists everything besides the sats in one sentence. Token amounts are whole numbers in the
 * smallest unit, so 150 with 2 decimals reads 1.5. Things that cannot be named are only counted,
 * and the form below has no part for them.
 */
function Holdings({ look: { sats, coins, pieces, others, notes } }: { look: PocketLook }) {
  const also = [
    ...coins.map(({ amount, decimals, symbol }) => `${formatTokenAmount(amount, decimals)} ${symbol}`),
    ...pieces.map(({ name }) => name ?? 'a piece without a name'),
    ...(others > 0 ? [`${others} more that cannot be named`] : []),
  ]
  return (
    <div className={styles.holdings}>
      <p className={styles.sats}>{groupDigits(sats)} sats</p>
      <p className="quiet">
        It pays for your posts and nothing else, and never mixes with your other wallets. It has words of its own: Back
        up → Everything shows them.
      </p>
      {also.length > 0 && <p>Also in it: {also.join(', ')}.</p>}
      {notes.map((note) => (
        <Notice key={note} tone="warn">
          {note}
        </Notice>
      ))}
    </div>
  )
}

/**
 * The keys are also the names of the flags in the move request, and their order is the order of
 * the tick boxes.
 */
const PARTS = { bsv: 'BSV', coins: 'Tokens', pieces: 'Pieces' } as const
type Part = keyof typeof PARTS

interface MoveOutProps {
  look: PocketLook
  wallets: readonly PublicSource[]
  onMoving: (isMoving: boolean) => void
  onMoved: () => void
}

function MoveOut({ look, wallets, onMoving, onMoved }: MoveOutProps) {
  // Wallets of the kind “watch” are not offered as a destination. If no others exist, the form is
  // not shown at all.
  const targets = wallets.filter(({ kind }) => kind !== 'watch')
  const held: Record<Part, boolean> = {
    bsv: look.sats > 0,
    coins: look.coins.length > 0,
    pieces: look.pieces.length > 0,
  }
  const parts = (Object.keys(PARTS) as Part[]).filter((part) => held[part])
  // Holds the unticked parts, not the ticked ones. Everything therefore starts ticked, including a
  // part that first turns up after a new read.
  const [left, setLeft] = useState<readonly Part[]>([])
  // The empty string only occurs without any target, and then there is no button to send it.
  const [to, setTo] = useState(targets[0]?.id ?? '')
  const [result, setResult] = useState<PocketMoved | null>(null)
  // Starts from the parts that are held now, so an unticked part that has since left the pocket
  // has no effect. If nothing remains, the button is disabled.
  const wanted = parts.filter((part) => !left.includes(part))
  const move = useAction(async () => {
    onMoving(true)
    // Clears the last outcome first, so a failed attempt does not stand beside an older success.
    setResult(null)
    try {
      // Only wanted parts become keys: with tokens unticked, the request is the target and `bsv:
      // true`.
      setResult(
        await window.quenrix.wallet.pocketMove({ to, ...Object.fromEntries(wanted.map((part) => [part, true])) }),
      )
      // Reached only if the move did not throw, so a failure causes no new read.
      onMoved()
    } finally {
      // Runs after a failure too, or the sheet would stay busy. The error still passes on to the
      // action, whose text is shown below the form.
      onMoving(false)
    }
  })

  return (
    <section className={styles.move} aria-labelledby="pocket-move">
      {parts.length > 0 && targets.length > 0 && (
        <>
          <h2 id="pocket-move">Move it to one of your wallets</h2>
          <p className="quiet">
            Anyone who reads the chain can then tell that the pocket and that wallet belong together.
          </p>
          <Select
            label="To"
            options={targets.map(({ id, label }) => [id, label] as const)}
            value={to}
            onChange={setTo}
            disabled={move.busy}
          />
          {parts.length > 1 &&
            parts.map((part) => (
              <Check
                key={part}
                label={PARTS[part]}
                checked={!left.includes(part)}
                disabled={move.busy}
                onChange={(isWanted) => setLeft(isWanted ? left.filter((other) => other !== part) : [...left, part])}
              />
            ))}
          <Button busy={move.busy} disabled={wanted.length === 0} onClick={move.run}>
            Move it
          </Button>
        </>
      )}
      <ErrorLine text={move.error} />
      {result && result.moved.length > 0 && (
        <Notice tone="good">
          Moved to {result.toLabel}: {result.moved.map(movedText).join(', ')}.
        </Notice>
      )}
      {result?.left.map((why) => (
        <Notice key={why} tone="warn">
          {why}
        </Notice>
      ))}
    </section>
  )
}

/**
 * Amounts arrive as text and mean different things. For BSV they are sats, so “530” becomes
 * “0.0000053 BSV”. For tokens the decimals place the point. A piece is given by its name alone.
 */
function movedText({ what, name, amount, decimals }: PocketMoved['moved'][number]): string {
  if (what === 'bsv') return `${formatBsv(Number(amount))} BSV`
  return what === 'coins' ? `${formatTokenAmount(amount, decimals)} ${name}` : name
}
