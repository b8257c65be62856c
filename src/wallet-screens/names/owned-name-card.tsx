/*
 * Draws one owned name and runs its changes through the shared task runner, which reports results
 * and errors. Renewing takes two tasks: the first reads the price and opens a question, and the
 * second pays once the user agrees. Pointing opens an editor that posts a record. Transferring
 * only opens instructions, since the name moves with its satoshi.
 */
import { type FormEvent, useState } from 'react'
import { deadline, now } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { usePriceText } from '#ui/money/price.tsx'
import { Notice } from '#ui/notice.tsx'
import { type NamePrice, type OwnedName, priceDue, readNamePrice, yearlyPriceText } from './name-reads.ts'
import { postNameRecord } from './name-records.ts'
import styles from './names.module.css'
import type { NameWork } from './use-names.ts'

/**
 * Limits only the reading of the price. The renewal itself is called without a deadline.
 */
const PRICE_MS = 20_000

/**
 * The expiry is in seconds, while Date and the clock use milliseconds: 1700000000 becomes
 * 1700000000000 before it is shown or compared.
 */
function expiryText(expires: number): string {
  const day = new Date(expires * 1000).toLocaleDateString()
  return ` · until ${day}${expires * 1000 < now() ? ' (expired: renew within 30 days)' : ''}`
}

/** One of the user's names, with buttons to point, transfer, renew and open it. */
export function OwnedNameCard({ address, owned, work }: { address: string; owned: OwnedName; work: NameWork }) {
  const { name, target, expires } = owned
  // One value for both panels keeps at most one of them open. Choosing the open one again closes
  // it.
  const [open, setOpen] = useState<'point' | 'transfer' | null>(null)
  const [renewal, setRenewal] = useState<NamePrice | null>(null)
  const priceText = usePriceText()
  // This reflects whatever task the given runner holds, not only one that this card started.
  const isBusy = work.running !== null
  const toggle = (what: typeof open) => setOpen(open === what ? null : what)

  // Returning null tells the runner that nothing has changed yet, so it shows no success message
  // and schedules no refresh. The stored price is what opens the question.
  const askToRenew = () =>
    void work.run('renew', async () => {
      setRenewal(await readNamePrice(name, address, deadline(PRICE_MS)))
      return null
    })
  // The price comes in as an argument, so it outlives the clearing of the state, which closes the
  // question before the payment starts. The user therefore pays according to the same price that
  // the question showed.
  const renew = (price: NamePrice) => {
    setRenewal(null)
    void work.run('renew', async () => {
      await window.quenrix.wallet.renewName(name, priceDue(price))
      return `${name} renewed`
    })
  }
  return (
    <article className={styles.card} aria-label={name}>
      <b>{name}</b>
      <p className="quiet">
        {target || 'unpointed'}
        {expires !== null && expiryText(expires)}
      </p>
      <div className={styles.buttons}>
        <Button disabled={isBusy} aria-expanded={open === 'point'} onClick={() => toggle('point')}>
          Point
        </Button>
        <Button disabled={isBusy} aria-expanded={open === 'transfer'} onClick={() => toggle('transfer')}>
          Transfer
        </Button>
        <Button disabled={isBusy} onClick={askToRenew}>
          Renew
        </Button>
        {target && <Button onClick={() => announce('quenrix:open', target)}>Open</Button>}
      </div>
      {open === 'point' && <PointEditor owned={owned} work={work} onClose={() => setOpen(null)} />}
      {open === 'transfer' && (
        <Notice>
          A name moves by sending the satoshi it lives on. Open <b>Everything you own</b>, find {name}, and use Send. It
          cannot be recalled once it is gone.
        </Notice>
      )}
      {renewal && (
        <Ask
          question={`Renew ${name} for another year?`}
          yes="Renew"
          onYes={() => renew(renewal)}
          onClose={() => setRenewal(null)}
          line={<p>Same fee as registration: {yearlyPriceText(renewal, priceText)}.</p>}
        />
      )}
    </article>
  )
}

function PointEditor({
  owned: { name, target },
  work,
  onClose,
}: {
  owned: OwnedName
  work: NameWork
  onClose: () => void
}) {
  // The target is only the starting text. Closing the panel unmounts the editor, so a draft that
  // was not saved is gone when it opens again.
  const [text, setText] = useState(target)
  const save = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load a page.
    event.preventDefault()
    const wanted = text.trim()
    // The editor closes only after the record is posted. If posting throws, the runner shows the
    // error and the typed text stays in place for another try.
    void work.run('point', async () => {
      await postNameRecord({ p: 'morvik-retarget', name, target: wanted })
      onClose()
      return `${name} now points at ${wanted}`
    })
  }
  return (
    <form className={styles.pane} onSubmit={save}>
      <Field
        label={`Where ${name} points`}
        focused
        mono
        placeholder="https://… · 1.2.3.4 · app:hexrel · tod:hello · ord:<outpoint>"
        value={text}
        onChange={setText}
      />
      <div className={styles.buttons}>
        <Button type="submit" kind="main" disabled={work.running !== null}>
          Save
        </Button>
        <Button onClick={onClose}>cancel</Button>
      </div>
    </form>
  )
}
