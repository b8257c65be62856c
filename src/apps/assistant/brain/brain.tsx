// The founders' page: how the assistant's brain runs, its mind, and what people taught it.
import { useEffect, useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { Button } from '#ui/controls/button.tsx'
import { Empty } from '#ui/empty.tsx'
import { Page } from '#ui/frame/app-frame.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Card } from '#ui/lists/card.tsx'
import { Figures } from '#ui/lists/figures.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useToldWork } from '#ui/use-work.ts'
import { type Dash, type Mind, putDashBack, readDash, readTaught, setDashMind, type TaughtLists } from '../core/dash.ts'
import styles from './brain.module.css'
import { MindForm } from './mind-form.tsx'
import { Taught } from './taught.tsx'
import { changesOf, runningText } from './texts.ts'
import { Versions } from './versions.tsx'

/**
 * `dash` is the state as last read, and `edited` is the working copy of its mind that the form
 * changes; what differs between them is what gets saved. `taught` is read on its own, so the rest
 * of the page works without it.
 */
export default function Brain() {
  const [dash, setDash] = useState<Dash | null>(null)
  const [edited, setEdited] = useState<Mind | null>(null)
  const [taught, setTaught] = useState<TaughtLists | null>(null)
  const { tell, news, ...work } = useToldWork()
  const isShown = useIsShown()

  // A failed read becomes null, which only hides the card for taught answers. The check after the
  // wait keeps a page that was left from setting state.
  const readLists = async () => {
    const lists = await readTaught().catch(() => null)
    if (isShown()) setTaught(lists)
  }
  // A successful read replaces `edited` too, so edits that were not saved are lost. A failure is
  // told, not thrown, and the lists are still read after it.
  const load = async () => {
    try {
      const read = await readDash()
      if (!isShown()) return
      setDash(read)
      setEdited(read.mind)
    } catch (error) {
      if (isShown()) tell({ tone: 'bad', text: messageOf(error) })
    }
    await readLists()
  }
  // Clears the message first, because the message is what makes the page below show the failure
  // instead of the spinner.
  const retry = () => {
    tell(null)
    void load()
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: read once; every change reads it again.
  useEffect(() => void load(), [])

  // `load` sets both together, so this holds only until the first successful read; a later failed
  // one keeps the old state on screen. The hooks must stay above this return.
  if (!dash || !edited)
    return (
      <Page>
        {news.text ? (
          <Empty failed text={news.text} action={<Button onClick={retry}>Try again</Button>} />
        ) : (
          <Spinner label="Reading Oramel's brain…" />
        )}
      </Page>
    )

  const save = () =>
    work.run(async () => {
      // Only the changed fields go out. Once `load` has read the mind again, `edited` equals it
      // and the form counts no changes.
      const v = await setDashMind(changesOf(dash.mind, edited))
      await load()
      tell({ tone: 'good', text: `Version ${v} is on chain. Every answer from now on is made by it.` })
    })
  const putBack = (v: number) =>
    work.run(async () => {
      // An old version returns under a new number: `v` is the one chosen, `next` the one it gets
      // now.
      const next = await putDashBack(v)
      await load()
      tell({ tone: 'good', text: `Version ${v} is back, as version ${next}, on chain.` })
    })
  const edit = (mind: Mind) => {
    setEdited(mind)
    // A success message no longer fits once the user edits again; a failure stays on screen.
    if (news.tone === 'good') tell(null)
  }
  const { answers, paid, price } = dash
  return (
    <>
      <Page>
        <Card aria-label="The brain">
          <h2>The brain</h2>
          <p className={dash.live?.ok ? `${styles.running} ${styles.up}` : styles.running}>{runningText(dash)}</p>
          <Figures
            rows={{
              [`answers today, from ${groupDigits(answers.people)} ${answers.people === 1 ? 'person' : 'people'}`]:
                groupDigits(answers.today),
              'answers ever': groupDigits(answers.ever),
              'sats paid this week': groupDigits(paid.week),
              [`sats for a long answer, after ${price.free} free a day`]: groupDigits(price.answer),
            }}
          />
        </Card>
        <MindForm dash={dash} edited={edited} onEdit={edit} busy={work.busy} onSave={save} />
        {dash.versions.length > 0 && <Versions dash={dash} busy={work.busy} onPutBack={putBack} />}
        {taught?.keeper && <Taught lists={taught} tell={tell} onDecided={readLists} />}
      </Page>
      <Told {...news} />
    </>
  )
}
