/*
 * Lets the user write a small app, runs it beside the editor, and tries or publishes it. Every
 * edit goes into `draft`, which is stored at once and, after a pause in typing, copied to
 * `running`. Trying and publishing both go through `checked`, which writes the draft as text and
 * parses it again, so errors show before anything opens. For publishing, the fee is read next, and
 * its arrival opens the question whose "yes" calls `publish`.
 */
import { useEffect, useState } from 'react'
import { utf8 } from '#common/bytes.ts'
import { later } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { formatBytes } from '#common/texts/file-size.ts'
import { readOwnFee } from '#people/pictures/own-fee.ts'
import { publishTod } from '#people/sites/tod-registry.ts'
import { parseTod, type Tod, writeTod } from '#people/sites/tods.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { AppTop, Foot, Page } from '#ui/frame/app-frame.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Told } from '#ui/frame/told.tsx'
import { MinersFee } from '#ui/money/price.tsx'
import type { Question } from '#ui/strangers/requests/request.ts'
import { TodFrame } from '#ui/strangers/tod-frame.tsx'
import { useAction } from '#ui/use-action.ts'
import { useToldWork } from '#ui/use-work.ts'
import { CodeEditor } from './code-editor.tsx'
import { FIRST_TOD, keepDraft, keptDraft, tryDraft } from './drafts.ts'
import styles from './tods.module.css'

interface WorkshopProps {
  /** Opens the window of the draft. */
  onTry: (draft: Pick<Tod, 'name' | 'title'>) => void
  onAsk: (question: Question) => Promise<boolean>
  onOpenApp: (id: string) => boolean
}

/**
 * The keys are the values of `part`; the texts are the labels of the tabs.
 */
const PARTS = { page: 'Page', head: 'Name and sign' } as const

/** How long after the last typed letter the running app starts again. */
const SHOWN_AFTER_MS = 700

/**
 * Starts with the example if nothing was kept or if the kept text no longer parses, so a broken
 * draft cannot stop the workshop from opening.
 */
function firstDraft(): Tod {
  const kept = keptDraft()
  if (!kept) return FIRST_TOD
  try {
    return withoutHead(parseTod(kept))
  } catch {
    return FIRST_TOD
  }
}

/** Removes the first line, which is written from the fields, so that the editor shows only the page. */
const withoutHead = (tod: Tod): Tod => ({ ...tod, page: tod.page.replace(/^<!-- tod .*? -->\n/, '') })

/** The screen for writing a small app, which consists of one page and runs while the user writes it. */
export default function Workshop({ onTry, onAsk, onOpenApp }: WorkshopProps) {
  const [draft, setDraft] = useState(firstDraft)
  // `round` is the key of the frame: a higher number makes React throw the old frame away and
  // start the app from the beginning.
  const [running, setRunning] = useState({ tod: draft, round: 0 })
  const [part, setPart] = useState<keyof typeof PARTS>('page')
  /** What publishing the draft costs, in satoshis, while the user is being asked; null otherwise. */
  const [fee, setFee] = useState<number | null>(null)
  const { tell, news } = useToldWork()
  // The head line and the page together. This is what gets stored, measured, checked and
  // published.
  const text = writeTod(draft)
  // Counts bytes, not characters: the sign 🔢 has a length of 2 in JavaScript but takes 4 bytes.
  const size = utf8(text).length

  useEffect(() => {
    // Stored without waiting, so closing the window within the pause loses nothing that was typed.
    keepDraft(writeTod(draft))
    // What `later` returns is the cleanup, so each new edit calls off the waiting restart. An edit
    // of only the title or sign leaves the page equal; `last` is then returned as it was, and the
    // app keeps running.
    return later(SHOWN_AFTER_MS, () =>
      setRunning((last) => (last.tod.page === draft.page ? last : { tod: draft, round: last.round + 1 })),
    )
  }, [draft])

  // Merges into the newest draft. The name field cleans its value before it gets here: "My App"
  // becomes "my-app", with one dash for each run of other characters.
  const change = (fields: Partial<Tod>) => setDraft((last) => ({ ...last, ...fields }))
  /** Calls `next` with the draft as others would read it. If the draft has an error, tells the user instead. */
  const checked = (next: (tod: Tod) => void) => {
    // Takes away the message of an earlier attempt.
    tell(null)
    try {
      // Inside the `try`, so an error thrown directly by `next` is told as well; one from a
      // promise that it starts is not.
      next(parseTod(text))
    } catch (error) {
      // Opens the tab with the fields, whichever tab was open.
      setPart('head')
      tell({ tone: 'bad', text: messageOf(error) })
    }
  }
  const publish = useAction(async () => {
    const { isInstalled } = await publishTod(parseTod(text))
    // Closes the question only after publishing worked. If it fails, this is not reached, and the
    // question stays open with the error in it.
    setFee(null)
    tell({
      tone: 'good',
      text: `${draft.title} is in the Den${isInstalled ? ', and on your desktop' : '. This device has no room for it'}.`,
    })
  })
  return (
    <>
      <AppTop title="Workshop" />
      <div className={styles.bench}>
        <div className={styles.running}>
          <TodFrame key={running.round} isDraft tod={running.tod} onAsk={onAsk} onOpenApp={onOpenApp} />
        </div>
      </div>
      <div className={styles.parts}>
        <Tabs label="Part" options={PARTS} value={part} onChange={setPart} />
        <small>{formatBytes(size)}</small>
      </div>
      {part === 'page' ? (
        <CodeEditor label="The page" value={draft.page} onChange={(page) => change({ page })} />
      ) : (
        <Page>
          <Field label="Title" maxLength={60} value={draft.title} onChange={(title) => change({ title })} />
          <Field
            label="Name"
            hint="Lowercase letters, digits and dashes. Your app is saved and opened under this name."
            maxLength={31}
            autoCapitalize="none"
            value={draft.name}
            onChange={(value) => change({ name: value.toLowerCase().replace(/[^a-z0-9-]+/g, '-') })}
          />
          <Field
            label="Sign"
            hint="An emoji."
            maxLength={8}
            value={draft.glyph}
            onChange={(glyph) => change({ glyph })}
          />
          <Field label="What it is for" maxLength={160} value={draft.about} onChange={(about) => change({ about })} />
        </Page>
      )}
      <Foot>
        <Told {...news} />
        <Buttons>
          <Button wide onClick={() => checked(() => void readOwnFee(size).then(setFee))}>
            Put in the Den
          </Button>
          <Button
            wide
            kind="main"
            onClick={() =>
              checked((tod) => {
                // Must come before `onTry`: the window looks the draft up by name and would
                // otherwise find nothing to show. A window that is already open gets the new
                // version from this call.
                tryDraft(tod)
                onTry(tod)
              })
            }
          >
            Try it
          </Button>
        </Buttons>
      </Foot>
      {fee !== null && (
        <Ask
          question={`Publish ${draft.title}?`}
          line="It goes on chain as a piece of yours, for everybody to take, and stays there for good."
          facts={{ Size: formatBytes(size), 'You pay': <MinersFee sats={fee} /> }}
          yes="Publish"
          busy={publish.busy}
          error={publish.error}
          onYes={publish.run}
          onClose={() => setFee(null)}
        />
      )}
    </>
  )
}
