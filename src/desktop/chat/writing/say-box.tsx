import { type ReactNode, useEffect, useRef } from 'react'
import { isThumbed } from '#common/thumbed.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { Composer } from '#ui/controls/composer.tsx'
import { type DraftStore, sendDraft, useDraft } from '#ui/controls/draft.ts'
import { AppErrorBoundary } from '#ui/frame/app-error-boundary.tsx'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import { Told } from '#ui/frame/told.tsx'
import { Icon } from '#ui/icon.tsx'
import { letterTyped } from '../lines/between-letters.ts'
import { StagedPicture } from '../memes/staged-picture.tsx'
import styles from './say-box.module.css'

const EmojiPicker = lazyScreen(() => import('../emoji/picker.tsx'))

const TEXT_MAX = 1_900
/** How many letters fit into one line on every phone. */
const ONE_LINE = 20

interface SayBoxProps {
  draft: DraftStore
  /** "Message Mira". */
  label: string
  help: string
  /** The words beside a picture that will be sent with the text: "goes with what you say". */
  along: string
  /** Pass `attempt` on to the function that sends the message, so that a second try doesn't post it twice. */
  onSend: (body: string, attempt: object) => Promise<void>
  onMemes: () => void
  /** Whether the emoji picker is open. The caller keeps this, because other things may show above the field, too. */
  picking: boolean
  onPicking: (picking: boolean) => void
  /** Buttons to show before the usual two. */
  tools?: ReactNode
}

/**
 * The field in which the user writes to a room, with emoji and pictures from the library. What could not be sent stays
 * there.
 */
export function SayBox({ draft, label, help, along, onSend, onMemes, picking, onPicking, tools }: SayBoxProps) {
  const { text, meme, sending, error } = useDraft(draft)
  const frame = useRef<HTMLDivElement>(null)
  const field = () => frame.current?.querySelector('textarea')
  // On a device with a keyboard, the user can write at once, unless something else has the focus.
  useEffect(() => {
    const box = frame.current
    if (isThumbed() || !document.activeElement?.contains(box)) return
    box?.querySelector('textarea')?.focus({ preventScroll: true })
  }, [])

  const send = async () => {
    if (await sendDraft(draft, onSend)) onPicking(false)
  }

  const insert = (emoji: string) => {
    const { selectionStart = text.length, selectionEnd = text.length } = field() ?? {}
    draft.change({ text: (text.slice(0, selectionStart) + emoji + text.slice(selectionEnd)).slice(0, TEXT_MAX) })
    requestAnimationFrame(() => {
      const typed = field()
      const at = selectionStart + emoji.length
      // Not on a phone: its keyboard would push the emoji away.
      if (!isThumbed()) typed?.focus()
      typed?.setSelectionRange(at, at)
    })
  }

  return (
    <div ref={frame} className={styles.frame}>
      {picking && (
        <AppErrorBoundary name="Emoji">
          <EmojiPicker
            onPick={insert}
            onClose={() => {
              onPicking(false)
              field()?.focus()
            }}
          />
        </AppErrorBoundary>
      )}
      <Told tone="bad" text={error} onClear={() => draft.change({ error: null })} />
      <div className={text.length > ONE_LINE || text.includes('\n') ? styles.say : `${styles.say} ${styles.short}`}>
        {meme && (
          <section aria-label="A meme to send" className={styles.staged}>
            <StagedPicture src={meme.src} />
            <p>
              <b>{meme.title}</b>
              <small>{along}</small>
            </p>
            <IconButton label="Take the meme out" title="Take it out" onClick={() => draft.change({ meme: null })}>
              <Icon name="close" size={18} />
            </IconButton>
          </section>
        )}
        <Composer
          label={meme ? 'Add some words, or just send it' : label}
          value={text}
          onChange={(typed) => {
            letterTyped()
            draft.change({ text: typed, attempt: null })
          }}
          onSend={() => void send()}
          busy={sending !== null}
          ready={meme !== null}
          maxLength={TEXT_MAX}
          help={help}
          tools={
            <>
              {tools}
              <IconButton label="Memes" title="Memes: the library, to send one or add yours" onClick={onMemes}>
                <Icon name="picture" />
              </IconButton>
              <IconButton label="Emoji" aria-pressed={picking} onClick={() => onPicking(!picking)}>
                <Icon name="smile" />
              </IconButton>
            </>
          }
        />
      </div>
    </div>
  )
}
