/*
 * Works in two steps: a search finds the path of an address, then the user may adopt that path.
 * The outcome decides what is shown below the button: a warning if nothing was found, the path
 * with a button to adopt it, or the number of addresses added. The search has its own busy flag
 * and error from useAction, while adopting runs through the desk.
 */
import { useState } from 'react'
import type { FoundPath } from '#common/types/facade-wallet.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field, Select } from '#ui/controls/field.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { TaskPanel } from '#ui/reading/task-panel.tsx'
import { useAction } from '#ui/use-action.ts'
import { ensureRead } from '../../home/resync.ts'
import { Block } from '../block.tsx'
import type { Desk } from '../desk.ts'

/**
 * How far the search goes. The warning below repeats this number as text, so change both together.
 */
const INDEXES = 5_000
/**
 * Counted after trimming: 25 characters leave the button disabled, 26 enable it.
 */
const SHORTEST_ADDRESS = 26

/**
 * The two shapes are told apart by their key. A found of null means that a search ended without a
 * match, while an outcome of null means that there is nothing to show yet.
 */
type Outcome = { found: FoundPath | null } | { added: number }

/** Searches a phrase for the path of an address. The user can then add the path to the wallet. */
export function FindAsset({ desk }: { desk: Desk }) {
  const { state, settings, busy, running, perform, onState } = desk
  const phrases = state.sources.filter(({ kind }) => kind === 'mnemonic')
  // Prefers the first phrase whose role is not native. With a native phrase first and another
  // second, the second is chosen; with native ones alone, the first.
  const usual = phrases.find(({ role }) => role !== 'native') ?? phrases[0]
  // Read on the first render, so later changes to the wallets do not move the choice. Without a
  // phrase it is empty, which keeps the button disabled.
  const [chosenId, setChosenId] = useState(usual?.id ?? '')
  const [address, setAddress] = useState('')
  const [outcome, setOutcome] = useState<Outcome | null>(null)

  const searching = useAction(async () => {
    setOutcome(null)
    setOutcome({ found: await window.quenrix.wallet.locateAddress(chosenId, address.trim(), INDEXES) })
  })
  // Uses the phrase now chosen. That is the one the path was found in, because choosing another
  // phrase clears the outcome and the select is disabled during a search.
  const adopt = (found: FoundPath) =>
    perform('adopt', async () => {
      const adopted = await window.quenrix.wallet.adoptPath(chosenId, found)
      onState(adopted.state)
      ensureRead(adopted.state)
      // Replaces the found path, so the button to adopt it disappears with it.
      setOutcome({ added: adopted.added })
      return undefined
    })
  return (
    <Block
      title="Find a missing asset"
      hint="Know an address where one of your assets lives but Quenrix is not showing it? Paste the address and pick the recovery phrase it should belong to. Quenrix walks every derivation scheme far past the normal gap limit and tells you exactly where it is, or that this phrase does not produce it at all."
    >
      <Select
        label="Recovery phrase"
        options={phrases.map(({ id, label }) => [id, label] as const)}
        value={chosenId}
        disabled={searching.busy}
        onChange={(id) => {
          setOutcome(null)
          setChosenId(id)
        }}
      />
      <Field label="Address" mono placeholder="1…" disabled={searching.busy} value={address} onChange={setAddress} />
      <Button
        busy={searching.busy}
        disabled={!searching.busy && (busy || !chosenId || address.trim().length < SHORTEST_ADDRESS)}
        onClick={searching.run}
      >
        {searching.busy ? 'Searching…' : 'Find it'}
      </Button>
      {searching.busy && <TaskPanel title="Comparing addresses" />}
      <ErrorLine text={searching.error} />
      {outcome && 'added' in outcome && (
        <Notice tone="good">
          Added {outcome.added} {outcome.added === 1 ? 'address' : 'addresses'} on that branch and rescanned. Check the
          Assets tab.
        </Notice>
      )}
      {outcome && 'found' in outcome && !outcome.found && (
        <Notice tone="warn" title="Not derivable from this phrase.">
          None of the schemes produce that address within the first 5,000 indexes of any branch. That means one of: a
          different recovery phrase, a BIP39 passphrase (25th word) that has not been entered, the asset is still
          sitting in a marketplace listing, or it was paid to a key an application derived (import that app's key, or
          have the app re-deliver it).
        </Notice>
      )}
      {outcome && 'found' in outcome && outcome.found && (
        <>
          <Found found={outcome.found} gapLimit={settings.gapLimit} />
          <Button
            kind="main"
            busy={running === 'adopt'}
            disabled={busy && running !== 'adopt'}
            onClick={() => outcome.found && adopt(outcome.found)}
          >
            Add this path and rescan
          </Button>
        </>
      )}
    </Block>
  )
}

/**
 * Compares the index with the gap limit to choose the text. With a limit of 20, index 20 counts as
 * past it and index 19 does not.
 */
function Found({ found: { path, label, branch, index }, gapLimit }: { found: FoundPath; gapLimit: number }) {
  return (
    <Notice tone="good" title="Found.">
      That address is <code>{path}</code> ({label}, branch {branch}, index {index}).{' '}
      {index >= gapLimit
        ? `That is past the gap limit of ${gapLimit} unused addresses, which is why the scan stopped before reaching it.`
        : 'That path should be scanned already; adopting it forces a rescan of that branch.'}
    </Notice>
  )
}
