// Founds the player's nation, or changes it.
import { type SubmitEvent, useId, useState } from 'react'
import { FlagView } from '#games/nations/flag-view.tsx'
import { nationNameIdea } from '#games/nations/name-ideas.ts'
import type { Nation } from '#games/nations/nation.ts'
import { type RealmView, writeNation } from '#games/nations/realm.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { TaskDialog } from '#ui/dialogs/task-dialog.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import { type Read, useRead } from '#ui/use-read.ts'
import type { CityDeed } from '../../home/deeds.ts'
import { useRealmRead } from '../nation/use-realm-read.ts'
import { FormEnd } from '../parts/form-end.tsx'
import { fetchParty, isPartySeatHolder } from '../party/party.ts'
import { SeatPanel } from '../party/seat-panel.tsx'
import { CapitalField } from './capital-field.tsx'
import { capitalChoices, draftFields, draftFlag, type NationDraft, newDraft } from './draft.ts'
import styles from './editor.module.css'
import { FlagDesigner, LandColor } from './flag-designer.tsx'
import { RaidModes } from './raid-modes.tsx'

interface NationEditorProps {
  me: string
  deeds: Read<CityDeed[]>
  /**
   * Null if the realm is not at hand; the editor then behaves as it does for a player without a
   * nation.
   */
  view: RealmView | null
  /** Called with the nation after it was saved. */
  onDone: (nation: Nation) => void
  onCancel: () => void
}

/**
 * Keeps the whole edit in one draft, which is checked on every render and written when the form is
 * submitted. The parent learns of a change through `onDone`, so closing the dialog by `onCancel`
 * drops the draft.
 */
export function NationEditor({ me, deeds, view, onDone, onCancel }: NationEditorProps) {
  const nation = view?.nation ?? null
  // If it isn't known which plots the player holds, the capital can only stay as it is, or be removed.
  const plots = deeds.data?.map(({ parcel }) => parcel) ?? (nation?.capital ? [nation.capital] : [])
  // Worked out once, when the editor opens. Plots that are read later reach `CapitalField` and
  // `draftFields` through `plots`, but do not alter this list.
  const [choices] = useState(() => capitalChoices(view, plots))
  // The initializer runs once, so a realm that is read again while the editor is open does not
  // overwrite what the player has typed.
  const [draft, setDraft] = useState(() => newDraft(me, view, plots, choices))
  const party = useRealmRead('party', (_, force) => fetchParty(force))
  const isSeatHolder = useRead(me, isPartySeatHolder, { isEmpty: () => false })
  // Ties the buttons to the form by id, because they sit in the dialog's foot, outside the form
  // element.
  const form = useId()

  // Null while the draft cannot be saved, which also disables the save button. It is computed from
  // the current `plots`, so a draft can become ready when the plots arrive, without any further
  // typing. An empty list of plots that was really read stays empty: the fallback to the old
  // capital is for a list that is not there.
  const fields = draftFields(draft, plots)
  // `onDone` runs after `writeNation` has resolved, with the nation it returned. If the write
  // fails, `onDone` is not reached, so the dialog stays open with the draft intact and the error
  // in its foot.
  const save = useAction(async () => {
    // Submitting with the Enter key can get here too, so the null check is needed besides the
    // disabled button.
    if (fields) onDone((await writeNation(me, fields)).nation)
  })
  // Merges into the latest draft, not the one of this render, so two changes in a row both
  // survive. `FlagDesigner` is given `setDraft` instead, because it hands back whole drafts.
  const change = (part: Partial<NationDraft>) => setDraft((before) => ({ ...before, ...part }))
  const submit = (event: SubmitEvent) => {
    // Without this the browser would submit the form itself and load the page anew, losing the
    // draft.
    event.preventDefault()
    // The promise is dropped on purpose: progress and failure are shown through `save.busy` and
    // `save.error`.
    void save.run()
  }
  const { capital } = draft
  // The choices are pairs of plot and city name. With ["5.1", "Harbor End"] among them, capital
  // "5.1" gives "Capital: Harbor End, plot 5.1"; a plot that is not among them gives just
  // "Capital: plot 5.1". The name also feeds the button for a new name, which passes "" if there
  // is none.
  const capitalCity = choices.find(([plot]) => plot === capital)?.[1]

  return (
    <TaskDialog
      title={nation ? 'Your nation' : 'Found your nation'}
      busy={save.busy}
      onClose={onCancel}
      foot={
        <>
          <ErrorLine text={save.error} />
          <FormEnd form={form} busy={save.busy} ready={fields !== null} onCancel={onCancel}>
            {save.busy ? 'Proclaiming…' : nation ? 'Save the nation' : 'Proclaim the nation'}
          </FormEnd>
        </>
      }
    >
      <form id={form} className={styles.editor} onSubmit={submit}>
        <div className={styles.preview}>
          <FlagView flag={draftFlag(draft)} h={84} title="Your flag" />
          <div>
            <b>{draft.name.trim() || 'Your nation'}</b>
            {draft.motto.trim() && <small>“{draft.motto.trim()}”</small>}
            {capital && (
              <small>
                Capital: {capitalCity && `${capitalCity}, `}plot {capital}
              </small>
            )}
          </div>
        </div>
        <div className={styles.name}>
          <Field
            label="Name"
            focused
            maxLength={40}
            autoComplete="off"
            spellCheck={false}
            enterKeyHint="done"
            value={draft.name}
            onChange={(name) => change({ name })}
          />
          <Button
            title="Another name"
            onClick={() => change({ ideas: draft.ideas + 1, name: nationNameIdea(capitalCity ?? '', draft.ideas + 1) })}
          >
            New idea
          </Button>
        </div>
        <Field
          label="Motto (if you like)"
          placeholder="A line under the flag"
          maxLength={80}
          value={draft.motto}
          onChange={(motto) => change({ motto })}
        />
        <FlagDesigner draft={draft} onChange={setDraft} />
        <LandColor value={draft.color} onChange={(color) => change({ color })} />
        <CapitalField draft={draft} choices={choices} plots={plots} deeds={deeds} onChange={change} />
        <RaidModes nation={nation} party={party.data} value={draft.mode} onChange={(mode) => change({ mode })} />
        {isSeatHolder.data && party.data && <SeatPanel open={party.data.open} />}
        <p className="quiet">
          Signed by your wallet and carried on chain by the network, free. Anyone can see your nation on the map of
          Velmora: every plot you hold in your color, and its borders around the districts whose Seats you hold.
        </p>
      </form>
    </TaskDialog>
  )
}
