// The conversation: who answers, what was said, and where the user asks.
import { useRef, useState } from 'react'
import { Composer } from '#ui/controls/composer.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Columns } from '#ui/frame/columns.tsx'
import { assistant } from '../core/assistant.ts'
import { drawingsOf } from '../core/drawings.ts'
import { type AssistantState, mayAsk, nameOf, payingText, selectedConvo } from '../core/state.ts'
import { DrawingPanel } from '../drawing/drawing-panel.tsx'
import { Conversations } from './conversations.tsx'
import { ProfilePanel } from './profile-panel.tsx'
import { Said } from './said.tsx'
import styles from './talk.module.css'
import { WhoAnswers } from './who-answers.tsx'

/**
 * Both the draft's starting value and what clears it after a question is sent.
 */
const NOTHING_TYPED = { typed: '' }

export function Talk({ state }: { state: AssistantState }) {
  // The column that is in view: the list of conversations or the talk itself.
  const [place, setPlace] = useState<'side' | 'middle'>('middle')
  const [showsProfile, setShowsProfile] = useState(false)
  const question = writingAt('assistant', NOTHING_TYPED)
  const { typed } = useDraft(question)
  const field = useRef<HTMLTextAreaElement>(null)
  const convo = selectedConvo(state)
  const name = nameOf(state)
  // Compared with false, so that the label doesn't speak of waiting for a node while `live` is
  // still unknown.
  const isWaiting = state.live?.up === false
  // A drawing that was opened in another conversation stays in the state but isn't shown beside
  // this one.
  const drawing = state.drawing?.convo === convo?.id ? state.drawing : null
  const drawings = drawing && convo ? drawingsOf(convo) : []

  // Waits for the next frame, so that the changed state can be rendered before the field gets the
  // focus. `preventScroll` keeps the view from jumping to it.
  const backToField = () => requestAnimationFrame(() => field.current?.focus({ preventScroll: true }))
  // Sends what is typed, then returns the focus once the assistant's promise resolves. If it
  // rejects, the focus isn't moved.
  const ask = async () => {
    // This check comes before the field is cleared, so a question that can't be asked now stays in
    // the field.
    if (!mayAsk(state)) return
    // Clears the field at once, not when the answer ends. `typed` is a constant of this render, so
    // the next line still sends the whole question.
    question.change(NOTHING_TYPED)
    await assistant.ask(typed)
    backToField()
  }
  // Leaves the draft alone: a question half typed in the field survives asking the last one again.
  const askAgain = async () => {
    await assistant.askAgain()
    backToField()
  }
  // Picking a conversation also brings the talk back into view from the list. Only a new one takes
  // the focus to the field, since an old one may be opened just to read.
  const open = (id: string | null) => {
    assistant.select(id)
    setPlace('middle')
    if (id === null) backToField()
  }

  return (
    <Columns
      here={place}
      side={<Conversations state={state} onOpen={open} />}
      middle={
        <div className={styles.room}>
          <section className={styles.talk}>
            <WhoAnswers
              state={state}
              name={name}
              onConversations={() => setPlace('side')}
              showsProfile={showsProfile}
              onProfile={() => setShowsProfile(!showsProfile)}
            />
            {showsProfile && state.isReady && (
              <ProfilePanel name={name} profile={state.profile} onDone={() => setShowsProfile(false)} />
            )}
            <Said state={state} name={name} onAgain={askAgain} />
            <footer className={styles.foot}>
              <Composer
                ref={field}
                label={isWaiting ? `${name} is waiting for a node…` : `Ask ${name}…`}
                send="Ask"
                value={typed}
                onChange={(text) => question.change({ typed: text })}
                onSend={ask}
                onStop={state.answering ? assistant.stop : undefined}
                disabled={!state.live?.up || !state.isReady}
              />
              <small>{payingText(state)}</small>
            </footer>
          </section>
          {drawing && drawings.length > 0 && (
            <DrawingPanel
              drawings={drawings}
              at={drawing.at}
              onAt={(at) => assistant.look({ ...drawing, at })}
              onClose={() => assistant.look(null)}
            />
          )}
        </div>
      }
    />
  )
}
