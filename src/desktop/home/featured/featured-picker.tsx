/*
 * Edits a local copy of the featured list and saves it as a whole. Our own apps and the listings
 * that the picker reads are joined into offers; pressing one moves it into the picked rows, where
 * it can be explained, reordered or taken off. Nothing leaves the dialog until a save, whose
 * answer then replaces the local list. The line at the foot shows one thing at a time: a running
 * save, else its error, else the last message.
 */
import { useMemo, useState } from 'react'
import { listOf, record } from '#common/shape.ts'
import { AppListing } from '#people/sites/app-listings.ts'
import { askReader } from '#reader/answer.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Search } from '#ui/controls/search.tsx'
import { TaskDialog } from '#ui/dialogs/task-dialog.tsx'
import { Icon } from '#ui/icon.tsx'
import { AppGlyph } from '#ui/icons/app-glyph.tsx'
import { DEFAULT_FEATURED_APPS } from '#ui/icons/districts.ts'
import { type FeaturedApp, setFeaturedApps } from '#ui/icons/featured-apps.ts'
import { Row, Rows } from '#ui/lists/row.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import styles from './featured-picker.module.css'
import { FEATURED_MAX, findOffers, listingOffers, type Offer, swapped } from './picked-apps.ts'

interface FeaturedPickerProps {
  /** Our own apps. The picker itself reads the apps that people listed. */
  builtIns: readonly Offer[]
  /** The apps that are featured now. */
  current: readonly FeaturedApp[]
  /** Whether somebody picked these apps. If not, they are the network's default. */
  picked: boolean
  onClose: () => void
}

const WHY_MAX = 140
const NOTHING_PICKED =
  "Nothing is picked yet, so every Quenrix shows the network's default, these. Save to make the list yours."

/**
 * `no-store` goes around the browser's cache, so a listing that has just changed is not offered in
 * its old form.
 */
const readListings = async (): Promise<Offer[]> =>
  listingOffers(
    (await askReader('/api/apps?limit=500', record({ apps: listOf(AppListing) }), { cache: 'no-store' })).apps,
  )

/** Lets the founders choose, order and explain the apps that everybody is shown first. */
export default function FeaturedPicker({ builtIns, current, picked, onClose }: FeaturedPickerProps) {
  // `current` is just the starting value. If the prop changes while the dialog is open, the edits
  // here are not overwritten.
  const [apps, setApps] = useState(current)
  const [search, setSearch] = useState('')
  const [said, setSaid] = useState<{ text: string; tone?: 'good' | 'bad' } | null>(
    picked ? null : { text: NOTHING_PICKED },
  )
  // If the listed apps cannot be read, our own can still be picked.
  const { data: listed } = useRead('listed apps', readListings)
  // Our own apps come first, and `findOffers` keeps this order when it cuts its result to 60, so
  // they are the last to be cut off. Until the listings are read, they are the only offers.
  const offers = useMemo(() => [...builtIns, ...(listed ?? [])], [builtIns, listed])
  // Worked out from `apps` on each render, so an added app leaves the offers and one taken off
  // comes back. An app without an offer, such as one that is gone, cannot be added again once it
  // is off the list.
  const found = findOffers(offers, apps, search)

  // If `setFeaturedApps` fails, the lines after it do not run: the edits stay in the rows, and the
  // foot shows the error. The old message is removed first, so that it cannot appear beside a
  // newer result.
  const save = useAction(async (wanted: readonly FeaturedApp[]) => {
    setSaid(null)
    const saved = await setFeaturedApps(wanted)
    // An empty answer means that the default applies. Its apps are filled in with empty notes, so
    // the rows show what everybody now sees instead of nothing.
    setApps(saved.apps.length > 0 ? saved.apps : DEFAULT_FEATURED_APPS.map((id) => ({ id, note: '' })))
    setSaid({
      text: saved.isDefault
        ? "Saved: every Quenrix shows the network's default again."
        : 'Saved: every Quenrix shows these first, in this order.',
      tone: 'good',
    })
  })
  // Adds an app at the end, with no reason yet. The error of an earlier save has to be cleared
  // first, because the foot prefers it to `said` and would hide the message about the limit.
  const add = (id: string) => {
    save.clearError()
    // With 11 apps one more fits; with 12 the list stays as it is and only the message changes.
    if (apps.length >= FEATURED_MAX)
      return setSaid({ text: `${FEATURED_MAX} at most: take one off first.`, tone: 'bad' })
    setApps([...apps, { id, note: '' }])
    setSaid(null)
  }

  // Notes are trimmed here and not while typing, where a space between two words would vanish at
  // once: " good tea " is saved as "good tea". Going back to the default means saving an empty
  // list, which is offered only if somebody had picked one.
  const foot = (
    <>
      {save.busy ? (
        <Notice>Saving…</Notice>
      ) : save.error ? (
        <ErrorLine text={save.error} />
      ) : (
        said && <Notice tone={said.tone ?? 'plain'}>{said.text}</Notice>
      )}
      <Button
        kind="main"
        wide
        busy={save.busy}
        onClick={() => save.run(apps.map((app) => ({ ...app, note: app.note.trim() })))}
      >
        {save.busy ? 'Saving…' : 'Save for everyone'}
      </Button>
      {picked && (
        <Button kind="quiet" wide disabled={save.busy} onClick={() => save.run([])}>
          Put the network's default back
        </Button>
      )}
    </>
  )
  // `swapped` exchanges a row with the next one, so Up passes the index before its own: in a, b,
  // c, Up on c calls it with 1 and gives a, c, b. The first row gets no `onUp` and the last no
  // `onDown`. Each edit makes a new array, as React needs to notice the change.
  return (
    <TaskDialog title="Featured apps" onClose={onClose} foot={foot}>
      <p className={styles.hint}>
        What every Quenrix shows first on its home screen and desktop, in this order. Every other app is there too,
        below them. Only the holders of #0, #1 and #2 can change this.
      </p>
      {/* Lock the list while it is being saved. The answer replaces it, so any change made in the meantime would be
          lost. */}
      <div inert={save.busy} className={styles.lists}>
        {apps.length === 0 && <p>None picked: every Quenrix shows the network's default.</p>}
        <Rows label="Featured">
          {apps.map((app, at) => (
            <PickedRow
              key={app.id}
              app={app}
              offer={offers.find(({ id }) => id === app.id)}
              onWhy={(note) => setApps(apps.with(at, { ...app, note }))}
              onUp={at > 0 ? () => setApps(swapped(apps, at - 1)) : undefined}
              onDown={at < apps.length - 1 ? () => setApps(swapped(apps, at)) : undefined}
              onOff={() => setApps(apps.toSpliced(at, 1))}
            />
          ))}
        </Rows>
        <Search
          label="Find an app to feature"
          placeholder="find an app to feature"
          value={search}
          onChange={setSearch}
        />
        {found.length === 0 && (
          <p role="status">{search.trim() ? 'Nothing else matches.' : 'Every app is featured.'}</p>
        )}
        <Rows label="Apps to feature">
          {found.map((offer) => (
            <Row
              key={offer.id}
              picture={<AppGlyph entry={offer} />}
              title={offer.name}
              side={<Icon name="add" size={18} />}
              tip={offer.note}
              onPress={() => add(offer.id)}
            />
          ))}
        </Rows>
      </div>
    </TaskDialog>
  )
}

interface PickedRowProps {
  app: FeaturedApp
  /** undefined for an app that is gone, or whose listing has not been read yet. */
  offer: Offer | undefined
  onWhy: (note: string) => void
  /**
   * undefined in the first row, which disables the button; `onDown` is the same for the last row.
   */
  onUp: (() => void) | undefined
  onDown: (() => void) | undefined
  onOff: () => void
}

function PickedRow({ app, offer, onWhy, onUp, onDown, onOff }: PickedRowProps) {
  // Without an offer the row shows the bare id, so the app can still be moved, explained or taken
  // off.
  const name = offer?.name ?? app.id
  return (
    <li className={styles.picked}>
      <Field
        className={styles.why}
        label={`Why ${name}`}
        hideLabel
        before={<AppGlyph entry={offer ?? { id: '', name, glyph: '▣' }} />}
        above={<b className={styles.name}>{name}</b>}
        placeholder="why, in a line (if you like)"
        title={offer?.note ? `Left empty, it says: ${offer.note}` : undefined}
        maxLength={WHY_MAX}
        value={app.note}
        onChange={onWhy}
      />
      <span className={styles.keys}>
        <IconButton label="Up" disabled={!onUp} onClick={onUp}>
          <Icon name="send" size={18} />
        </IconButton>
        <IconButton label="Down" disabled={!onDown} onClick={onDown}>
          <Icon name="receive" size={18} />
        </IconButton>
        <IconButton label="Take it off" onClick={onOff}>
          <Icon name="close" size={18} />
        </IconButton>
      </span>
    </li>
  )
}
