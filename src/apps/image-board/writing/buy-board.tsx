/*
 * Shows the form for buying a board and runs the purchase. A press on the button fixes the slug,
 * asks the wallet for its address and calls buyBoard, which calls back with a price and a warning.
 * The callback returns a promise that stays open while the question is on the screen; the user's
 * answer settles it, and control goes back to buyBoard.
 */
import { useState } from 'react'
import { formatBsv } from '#common/texts/money.ts'
import { buyBoard } from '#people/boards/buy-board.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { Price } from '#ui/money/price.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'

interface BuyBoardProps {
  /** The board's short name with which the form starts; "" for an empty field. */
  slug: string
  onBought: (slug: string) => void
  onClose: () => void
}

interface Offer {
  /** The board being paid for; the field may say something else by now. */
  slug: string
  satoshis: number
  /**
   * Added after the fixed sentence of the question; if it is empty, trim removes the space left
   * over.
   */
  warning: string
  /**
   * Settles the promise that buyBoard is waiting for. Closing the question counts as a no.
   */
  answer: (yes: boolean) => void
}

/** Buys a board. The network names its price, and nothing is paid before the user agrees. */
export function BuyBoard({ slug: start, onBought, onClose }: BuyBoardProps) {
  const [form, setForm] = useState({ slug: start, name: '', description: '' })
  // Not null while the question is open. The sheet is then not marked as busy, although the
  // purchase is still running.
  const [offer, setOffer] = useState<Offer | null>(null)
  const [step, setStep] = useState('')
  // Merges into the latest form, so a change to one field keeps the others.
  const change = (fields: Partial<typeof form>) => setForm((before) => ({ ...before, ...fields }))
  const shown = form.slug.toLowerCase() || '…'
  const buy = useAction(async () => {
    setStep('Buying…')
    // Fixed at the press: "tea" goes to buyBoard and onBought as "TEA", and the question turns it
    // back into "tea".
    const slug = form.slug.toUpperCase()
    const { address } = await window.quenrix.wallet.identityAddress()
    const bought = await buyBoard(
      address,
      { ...form, slug },
      (satoshis, warning) =>
        new Promise((resolve) =>
          setOffer({
            slug: slug.toLowerCase(),
            satoshis,
            warning,
            answer: (yes) => {
              // Takes the question away before buyBoard continues, which also makes the sheet busy
              // again until the action ends.
              setOffer(null)
              setStep(`Paying ${formatBsv(satoshis)} BSV…`)
              resolve(yes)
            },
          }),
        ),
    )
    if (bought) onBought(slug)
  })
  return (
    <Sheet
      title="Buy a board"
      busy={buy.busy && !offer}
      onClose={onClose}
      actions={
        <Button kind="main" wide busy={buy.busy} disabled={!form.slug || !form.name.trim()} onClick={buy.run}>
          {buy.busy ? step : `Buy /${shown}/`}
        </Button>
      }
    >
      <Field
        label="Slug"
        placeholder="mlp"
        hint="Its short name: up to 8 letters and digits."
        maxLength={8}
        value={form.slug}
        onChange={(value) => change({ slug: value.replace(/[^a-z0-9]/gi, '') })}
      />
      <Field label="Name" placeholder="What it is" value={form.name} onChange={(name) => change({ name })} />
      <Field
        label="About"
        placeholder="one line"
        value={form.description}
        onChange={(description) => change({ description })}
      />
      <p>The board is a coin struck with the slug. It is yours: you moderate it, and you can sell it.</p>
      <ErrorLine text={buy.error} />
      {offer && (
        <Ask
          question={`Buy /${offer.slug}/?`}
          line={`After that, nobody else can have this name. ${offer.warning}`.trim()}
          facts={{ 'You pay': <Price sats={offer.satoshis} /> }}
          yes="Buy it"
          onYes={() => offer.answer(true)}
          onClose={() => offer.answer(false)}
        />
      )}
    </Sheet>
  )
}
