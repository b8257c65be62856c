/*
 * Lets the user write an article as marked-up text, with buttons for the marks and two ways to
 * link a page. The draft belongs to the caller: edits go out through `change` and come back as
 * `draft`, and only the state of the link helpers is kept here. A button reads the text and
 * selection with `selected`, hands them to a function from text-marks.ts and gives the result to
 * `apply`, which writes the text and then puts the caret back. Typing "[[" makes `follow` offer
 * pages, while `pickWords` opens LinkPicker for words that are already selected.
 */
import { type SyntheticEvent, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Notice } from '#ui/notice.tsx'
import styles from '../encyclopedia.module.css'
import { subjectSlug } from '../markup/parse.ts'
import type { Written } from '../pages.ts'
import { completed, linked, marked, pagesFor, type Selected, typedLink, wrapped } from './text-marks.ts'

/**
 * Shown as the placeholder, so it disappears with the first character typed. Its lines start at
 * the margin because spaces inside the template would show up in the box.
 */
const HOW = `the page, as long as it needs to be.

== A section ==
Start a section with == its name ==.

Links:
[[bitcoin]]            another page
[[bitcoin|BSV]]        another page, called what you like
[[bitcoin#forks|BSV]]  straight to a section of it

Type [[ and it will offer you the pages there are. A link to a page nobody has written makes it a found page.`

/**
 * Each change is a plain function from one text and selection to the next, which the toolbar
 * passes through `apply`. Those with `marked` work on the whole line that holds the start of the
 * selection, those with `wrapped` on the selected words. The name is also the button's React key,
 * so it has to be unique.
 */
const TOOLS: readonly [sign: string, name: string, change: (selected: Selected) => Selected][] = [
  ['H', 'Heading', (selected) => marked(selected, '== ', ' ==')],
  ['B', 'Bold', (selected) => wrapped(selected, '**')],
  ['I', 'Italic', (selected) => wrapped(selected, '*')],
  ['</>', 'Code', (selected) => wrapped(selected, '`')],
  ['•', 'List', (selected) => marked(selected, '- ')],
  ['1.', 'Numbered list', (selected) => marked(selected, '1. ')],
  ['”', 'Quote', (selected) => marked(selected, '> ')],
]

/**
 * The parent spreads these fields straight into `writeVersion`, so renaming or adding one changes
 * what is published.
 */
export interface Draft {
  title: string
  body: string
}

interface EditorProps {
  draft: Draft
  /**
   * Called with one field at a time, `{ title }` or `{ body }`; the caller has to keep the other
   * one.
   */
  change: (fields: Partial<Draft>) => void
  /**
   * The page being edited, needed to leave it out of LinkPicker's choices.
   */
  subject: string
  written: readonly Written[]
  isFirst: boolean
  walletName: string
  busy: boolean
  /**
   * Gets no draft: the caller publishes the one it passed in. The button stays disabled while the
   * body is empty or only white space.
   */
  onPublish: () => void
  onCancel: () => void
}

export function Editor(props: EditorProps) {
  const { draft, change, subject, written, isFirst, walletName, busy } = props
  const box = useRef<HTMLTextAreaElement>(null)
  // What has been typed after "[[", or null if no link is being typed. An empty string is not the
  // same as null: right after "[[" it is '', which every page matches, so the first eight are
  // offered.
  const [typed, setTyped] = useState<string | null>(null)
  // The words LinkPicker is finding a page for; null keeps the picker closed.
  const [words, setWords] = useState<string | null>(null)
  const [hint, setHint] = useState<string | null>(null)

  // Reads the selection when it is called, not when the editor is drawn, because moving the caret
  // does not cause a render. The offsets fit `draft.body` because the box shows exactly that text.
  const selected = (): Selected => ({
    text: draft.body,
    from: box.current?.selectionStart ?? 0,
    to: box.current?.selectionEnd ?? 0,
  })
  const apply = (next: Selected) => {
    // Draw the text right away, because the caret can only be placed in text that is already there.
    flushSync(() => change({ body: next.text }))
    // Pressing a button can take the focus away from the box, so it is given back before the
    // selection is set.
    box.current?.focus()
    box.current?.setSelectionRange(next.from, next.to)
    // The helpers were about the old text. Setting the selection from code triggers neither a
    // change, a key nor a click event, so `follow` would not run and the offers would stay open.
    setTyped(null)
    setWords(null)
    setHint(null)
  }
  const follow = ({ currentTarget }: SyntheticEvent<HTMLTextAreaElement>) => {
    const { value, selectionStart, selectionEnd } = currentTarget
    setTyped(typedLink({ text: value, from: selectionStart, to: selectionEnd }))
  }
  // Opens LinkPicker only for words on one line, since `typedLink` also treats a line break as the
  // end of a link. A refusal leaves a hint, which the next accepted selection removes.
  const pickWords = () => {
    const { text, from, to } = selected()
    const picked = text.slice(from, to).trim()
    if (!picked) return setHint('Select the words in your article that should be a link, then press Link.')
    if (picked.includes('\n')) return setHint('Select words on one line.')
    setHint(null)
    setWords(picked)
  }
  const subjects = written.map((page) => page.subject)
  const offers = typed === null ? [] : pagesFor(typed, subjects)
  return (
    <>
      <Page label="Editor">
        <div className={styles.named}>
          <Field
            label="Title"
            placeholder="title"
            maxLength={120}
            value={draft.title}
            onChange={(title) => change({ title })}
          />
        </div>
        {typed !== null && (
          <section className={styles.offers} aria-label="Link a page">
            <small>Link a page</small>
            {offers.map((page) => (
              <Pill key={page} onClick={() => apply(completed(selected(), page))}>
                {page}
              </Pill>
            ))}
            {offers.length === 0 && <small>No page like that yet. Finish typing and it becomes a found page.</small>}
          </section>
        )}
        {words !== null && (
          <LinkPicker
            words={words}
            written={written.filter((page) => page.subject !== subject)}
            onPick={(page) => apply(linked(selected(), page))}
            onCancel={() => setWords(null)}
          />
        )}
        {hint && <Notice>{hint}</Notice>}
        <div className={styles.writing}>
          <div role="toolbar" aria-label="Marks" className={styles.tools}>
            {TOOLS.map(([sign, name, mark]) => (
              <button key={name} type="button" title={name} aria-label={name} onClick={() => apply(mark(selected()))}>
                {sign}
              </button>
            ))}
            <Pill onClick={pickWords}>Link the selected words…</Pill>
          </div>
          <textarea
            ref={box}
            rows={16}
            aria-label="The article"
            placeholder={HOW}
            value={draft.body}
            onChange={(event) => {
              change({ body: event.target.value })
              // `follow` reads the text and caret from the element itself, because `draft.body` in
              // this render is still the text from before the keystroke.
              follow(event)
            }}
            onKeyUp={follow}
            onClick={follow}
          />
        </div>
        <small className={styles.quiet}>Select words in the article first, then choose the page they point at.</small>
      </Page>
      <Foot
        help={`Signed by ${walletName || 'your wallet'}; the house pays for it. Every version stays on the timeline.`}
      >
        <div className={styles.publish}>
          <Button onClick={props.onCancel}>Cancel</Button>
          <Button kind="main" busy={busy} disabled={!draft.body.trim()} onClick={props.onPublish}>
            {busy ? 'Writing…' : isFirst ? 'Write the first version' : 'Publish this version'}
          </Button>
        </div>
      </Foot>
    </>
  )
}

interface LinkPickerProps {
  words: string
  written: readonly Written[]
  /**
   * Gets the subject of a page, or the slug of the words if the user chooses a page that is not
   * written yet.
   */
  onPick: (page: string) => void
  onCancel: () => void
}

function LinkPicker({ words, written, onPick, onCancel }: LinkPickerProps) {
  // For "Solar System" this is "solar-system". Picking the new page passes on that same slug, so
  // `linked` can write the short form [[Solar System]], with no bar.
  const slug = subjectSlug(words)
  // `slice` copies the list, so sorting leaves the caller's array alone. Pages whose subject
  // contains the slug count as 1 and the others as 0, which puts matches first; the sort is
  // stable, so each group keeps its order. With the slug "oil", the pages ladder, oil-lamp,
  // velmora become oil-lamp, ladder, velmora. Only the first 40 pages are looked at, and ten are
  // shown.
  const first = written.slice(0, 40).sort((a, b) => Number(b.subject.includes(slug)) - Number(a.subject.includes(slug)))
  return (
    <section className={styles.offers} aria-label={`“${words}” links to`}>
      <small>“{words}” links to</small>
      {first.slice(0, 10).map((page) => (
        <Pill key={page.subject} onClick={() => onPick(page.subject)}>
          {page.title || page.subject}
        </Pill>
      ))}
      <Pill onClick={() => onPick(slug)}>a new page called “{slug}”</Pill>
      <Pill onClick={onCancel}>Cancel</Pill>
    </section>
  )
}
