// Shows the buttons, fields, notices and other parts that most screens share. Look here to judge a change in the
// design.
import { type ReactNode, useState } from 'react'
import { BSV, USD } from '#common/texts/typed-amount.ts'
import { CoinMark } from './coins/coin-mark.tsx'
import { QrAddressCard } from './coins/qr-address-card.tsx'
import { Button, IconButton } from './controls/button.tsx'
import { Check } from './controls/check.tsx'
import { Choices } from './controls/choices.tsx'
import { CopyButton } from './controls/copy-button.tsx'
import { Field, FileField, TextBox } from './controls/field.tsx'
import { Pill } from './controls/pill.tsx'
import { PillSelect } from './controls/pill-select.tsx'
import { Dialog, Sheet } from './dialogs/dialog.tsx'
import { AmountEntry } from './money/amount-entry.tsx'
import { AmountField } from './money/amount-field.tsx'
import { ErrorLine, Notice } from './notice.tsx'
import { ReadView } from './read-view.tsx'
import { ReadingBanner } from './reading/reading-banner.tsx'
import { ReadingPanel } from './reading/reading-panel.tsx'
import { ProgressBar, Spinner } from './spinner.tsx'
import { StepLoader } from './vyk/step-loader.tsx'

const column = {
  display: 'grid',
  gap: 'var(--space-4)',
  maxWidth: 'var(--column)',
  margin: 'auto',
  padding: 'var(--space-4)',
}
const row = { display: 'flex', flexWrap: 'wrap', gap: 'var(--space-2)', alignItems: 'center' } as const

function Group({ name, children }: { name: string; children: ReactNode }) {
  return (
    <section style={{ display: 'grid', gap: 'var(--space-3)' }}>
      <h2>{name}</h2>
      {children}
    </section>
  )
}

const reading = {
  kind: 'refresh',
  label: '',
  message: 'Reading 40 addresses',
  done: 31,
  total: 80,
  seconds: 65,
  waiting: 0,
}

const answer = { data: undefined, error: null, reading: false, again: () => {} }

const PLACES = { phrase: 'Recovery phrase', backup: 'Quenrix backup file', yours: 'Yours backup file' }

function Choosing() {
  const [place, setPlace] = useState<keyof typeof PLACES>('phrase')
  const [on, setOn] = useState(true)
  return (
    <>
      <Choices label="Where it comes from" options={PLACES} value={place} onChange={setPlace} />
      <Check label="Send everything (1.25 BSV, minus the fee)" checked={on} onChange={setOn} />
      <Check
        switch
        label="Spend from all wallets"
        hint="Off: only the main wallet pays."
        checked={on}
        onChange={setOn}
      />
    </>
  )
}

export function Pieces() {
  return (
    <main style={column}>
      <h1>Pieces</h1>
      <Group name="Buttons">
        <div style={row}>
          <Button kind="main">Open wallet</Button>
          <Button>Restore the backup</Button>
          <Button kind="quiet">I cannot get in</Button>
          <Button kind="danger">Remove</Button>
          <IconButton label="Fold the balance">▴</IconButton>
        </div>
        <div style={row}>
          <Button kind="main" busy>
            Working…
          </Button>
          <Button kind="main" disabled>
            Open wallet
          </Button>
          <Button disabled>Send now</Button>
        </div>
      </Group>
      <Group name="Fields">
        <Field label="Password" type="password" defaultValue="correct horse" />
        <AmountField label="Amount" unit={BSV} value="0,5" means={() => '$12.50'} onChange={() => {}} />
        <AmountEntry label="To send" value="12.50" placeholder="0.00" unit={USD} other="0.5 BSV" onChange={() => {}}>
          <PillSelect label="Unit" options={[['usd', 'in $']]} value="usd" onChange={() => {}} />
          <Pill>Max</Pill>
        </AmountEntry>
        <Field label="To" mono defaultValue="1BoatSLRHtKNngkdXEeobR76b53LETtpyT" error="That is not an address." />
        <TextBox
          label="Recovery phrase"
          placeholder="the twelve or twenty-four words from Quenrix or from Yours"
          hint="Same phrase, same wallet."
        />
        <FileField label="Your Quenrix backup file" accept=".json" onFile={() => {}} />
        <Choosing />
      </Group>
      <Group name="How things stand">
        <ErrorLine title="Could not open." text="Wrong password." />
        <ErrorLine text="The network answered 503." onClear={() => {}} />
        <Notice tone="warn" title="Your wallet file was mended.">
          The last save was cut short.
        </Notice>
        <Notice tone="good">Sent 0.25 BSV.</Notice>
        <Notice>Nothing is uploaded, and there is no account to recover.</Notice>
        <Spinner label="Getting your address…" />
        <ProgressBar label="Reading" value={62} />
        <ProgressBar label="Reading" />
      </Group>
      <Group name="Reading the chain">
        <ReadingBanner compact reading={reading} />
        <ReadingBanner reading={{ ...reading, kind: 'new', label: 'Yours' }} />
        <ReadingBanner reading={{ ...reading, finished: true, message: 'Read in 12 s' }} />
        <ReadingBanner reading={{ ...reading, failed: 'The network answered 503.' }} />
        <ReadingPanel title="Looking for your coins" done={0} total={0} hint="This can take a minute." />
      </Group>
      <Group name="What is read">
        <ReadView read={{ ...answer, state: 'loading' }} empty="">
          {String}
        </ReadView>
        <ReadView read={{ ...answer, state: 'failed', error: 'The network answered 503.' }} empty="">
          {String}
        </ReadView>
        <ReadView read={{ ...answer, state: 'empty', data: [] }} empty="Nothing has moved yet. Receive some BSV first.">
          {String}
        </ReadView>
        <ReadView read={{ ...answer, state: 'there', data: ['Old news'], error: 'No network.' }} empty="">
          {String}
        </ReadView>
      </Group>
      <Group name="A long action">
        <StepLoader
          text="Sending your BSV"
          sub="This takes about a minute."
          steps={['Sign', 'Send', 'Wait for the swap', 'Arrived']}
          at={2}
        />
      </Group>
      <Group name="Receiving">
        <QrAddressCard
          what="BSV"
          address="1BoatSLRHtKNngkdXEeobR76b53LETtpyT"
          note="Only BSV arrives here."
          explorer="https://whatsonchain.com"
        />
        <div style={row}>
          <CoinMark letter="Bells" />
          <CoinMark letter="M" size={40} />
          <CopyButton text="text" />
        </div>
      </Group>
    </main>
  )
}

const dialogBody = (
  <>
    <p>Write these words down, in this order. Whoever has them has your money.</p>
    <Field label="Type the third word" focused />
  </>
)

export function PieceDialog() {
  const [open, setOpen] = useState(true)
  return (
    <main style={column}>
      <Button onClick={() => setOpen(true)}>Open</Button>
      {open && (
        <Dialog title="Your recovery phrase" onClose={() => setOpen(false)} actions={<Button kind="main">Done</Button>}>
          {dialogBody}
        </Dialog>
      )}
    </main>
  )
}

export function PieceSheet() {
  return (
    <main style={column}>
      <Sheet
        title="Send"
        busy
        onClose={() => {}}
        actions={
          <>
            <Button>Back</Button>
            <Button kind="main" busy>
              Sending…
            </Button>
          </>
        }
      >
        {dialogBody}
      </Sheet>
    </main>
  )
}
