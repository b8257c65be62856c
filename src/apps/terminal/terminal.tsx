/*
 * Runs typed commands and keeps each line with its answer on screen. Enter, a pressed offer and a
 * pressed word in an answer all end in `run`, which adds a turn without an answer, waits for
 * `answerTo`, then fills in that turn by its id. The offers are worked out anew at each render,
 * and feed the row of pills, the grey text behind the prompt and the Tab key. Typed lines are kept
 * apart from the turns, so the arrow keys still reach them after a clear.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { now } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { isThumbed } from '#common/thumbed.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { AppTop } from '#ui/frame/app-frame.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useTellWhoLeft } from '#ui/use-work.ts'
import { COMMANDS, completions, type Line, type TerminalDesk } from './commands.ts'
import styles from './terminal.module.css'

/**
 * Several turns can wait at once, since the prompt stays usable while a command runs; `id` tells
 * which one an answer belongs to.
 */
interface Turn {
  readonly id: number
  readonly typed: string
  /** Milliseconds. */
  readonly at: number
  /** The answer; null until it has come. */
  readonly lines: readonly Line[] | null
}

/**
 * Limits both lists. Typed lines are cut after the new one is added, so 200 remain; turns are cut
 * before, so up to 201 can stand.
 */
const SHOWN_MAX = 200
const OFFERED = 6

const clockOf = (at: number) => new Date(at).toLocaleTimeString([], { hour: 'numeric', minute: '2-digit' })

async function answerTo(typed: string, desk: TerminalDesk): Promise<readonly Line[]> {
  // Splitting at runs of whitespace and joining with one space evens out the argument: "pay  bob
  // 5" runs `pay` with "bob 5".
  const [name = '', ...rest] = typed.split(/\s+/)
  const command = COMMANDS.find((one) => one.name === name.toLowerCase())
  // An unknown command is an answer, not an error. Its word `help` becomes a button that runs
  // `help`.
  if (!command) return [{ text: [`${name}: there is no such command. `, { word: 'help', types: 'help' }], tone: 'bad' }]
  try {
    // The `await` matters: without it a rejected command would skip this `catch`, and its turn
    // would show the spinner for good.
    return await command.run(rest.join(' '), desk)
  } catch (error) {
    return [{ text: [messageOf(error)], tone: 'bad' }]
  }
}

/** A prompt that reads the wallet, pays after asking, and opens apps. */
export default function Terminal(desk: TerminalDesk) {
  const [turns, setTurns] = useState<readonly Turn[]>([])
  const [text, setText] = useState('')
  /** The last 200 lines that were typed, without repeats. They stay when the screen is cleared. */
  const [typedLines, setTypedLines] = useState<readonly string[]>([])
  /** Which of the typed lines is at the prompt, counted from the newest; 0 is a new line. */
  const [back, setBack] = useState(0)
  // A ref changes at once, without a render, so two lines run in quick succession still get
  // different ids.
  const ids = useRef(0)
  const tellWhoLeft = useTellWhoLeft()
  const input = useRef<HTMLInputElement>(null)
  const past = useRef<HTMLOListElement>(null)
  // Leaves out an offer that is already typed in full. Trailing spaces count, so "pay" does not
  // rule out an offer "pay ".
  const offered = completions(text, desk.apps()).filter((line) => line !== text.trimStart().toLowerCase())
  // The first offer, for Tab and the grey text: with "he" typed and "help" offered, "lp" shows
  // behind the caret. It is empty at an empty prompt, so Tab then moves the focus as usual.
  const [next = ''] = text.trim() ? offered : []

  const run = async (line: string) => {
    const typed = line.trim()
    setText('')
    setBack(0)
    if (!typed) return
    // A repeated line moves to the end: after "a", "b", "a" the list is "b", "a".
    setTypedLines((all) => [...all.filter((one) => one !== typed), typed].slice(-SHOWN_MAX))
    // Handled here because commands get no access to the turns. An answer that arrives after this
    // finds no turn with its id and changes nothing.
    if (/^clear$/i.test(typed)) return setTurns([])
    const id = ++ids.current
    setTurns((all) => [...all.slice(-SHOWN_MAX), { id, typed, at: now(), lines: null }])
    const lines = await answerTo(typed, desk)
    const [said] = lines
    // Only `pay` with something after it is told this way, by the first line of its answer; pieces
    // that are buttons count as their visible word.
    if (said && /^pay\s/i.test(typed))
      tellWhoLeft({
        tone: said.tone === 'bad' ? 'bad' : 'good',
        text: said.text.map((part) => (typeof part === 'string' ? part : part.word)).join(''),
      })
    // Works on the newest list, since other turns may have been added or answered during the wait.
    setTurns((all) => all.map((turn) => (turn.id === id ? { ...turn, lines } : turn)))
  }
  const recall = (steps: number) => {
    // Keeps the place between 0 and the number of typed lines: at the oldest of three, another
    // step up stays at 3.
    const at = Math.max(0, Math.min(back + steps, typedLines.length))
    setBack(at)
    // Place 1 is the newest line, `at(-1)`. Going back to 0 empties the prompt.
    setText(at === 0 ? '' : (typedLines.at(-at) ?? ''))
  }
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'ArrowUp') recall(1)
    else if (event.key === 'ArrowDown') recall(-1)
    else if (event.key === 'Tab' && !event.shiftKey && next) setText(next)
    else return
    // Reached only for keys that were used here; otherwise the browser would also move the caret
    // or the focus.
    event.preventDefault()
  }

  useEffect(() => {
    // Don't open the keyboard of a phone: it would cover half of the terminal.
    if (!isThumbed()) input.current?.focus()
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: what was answered last stays in sight.
  useEffect(() => {
    // The turns change when a line is run and again when its answer comes, so it scrolls both
    // times.
    past.current?.scrollTo({ top: past.current.scrollHeight })
  }, [turns])

  return (
    <>
      <AppTop title="Terminal" />
      <ol ref={past} aria-live="polite" className={styles.past}>
        {turns.map(({ id, typed, at, lines }) => (
          <li key={id}>
            <p className={styles.typed}>
              {typed}
              <time>{clockOf(at)}</time>
            </p>
            {lines ? <Lines lines={lines} onType={(line) => void run(line)} /> : <Spinner label="Working…" />}
          </li>
        ))}
        {turns.length === 0 && (
          <li className={styles.quiet}>
            Type <b>help</b> to see what it answers to.
          </li>
        )}
      </ol>
      <div className={styles.offers}>
        {offered.slice(0, OFFERED).map((line) => (
          <Pill
            key={line}
            onClick={() => {
              // An offer that ends in a space, or is just "open", still needs an argument, so it
              // goes to the prompt instead of running.
              if (!line.endsWith(' ') && line !== 'open') return void run(line)
              setText(line)
              input.current?.focus()
            }}
          >
            {line.trim()}
          </Pill>
        ))}
      </div>
      <form
        className={styles.prompt}
        onSubmit={(event) => {
          event.preventDefault()
          void run(text)
        }}
      >
        <span aria-hidden="true">›</span>
        <div>
          <span aria-hidden="true" className={styles.ghost}>
            <i>{text}</i>
            {next.toLowerCase().startsWith(text.toLowerCase()) ? next.slice(text.length) : ''}
          </span>
          <input
            ref={input}
            aria-label="Command"
            enterKeyHint="go"
            autoCapitalize="none"
            autoComplete="off"
            autoCorrect="off"
            spellCheck={false}
            value={text}
            onKeyDown={onKeyDown}
            onChange={({ target }) => setText(target.value)}
          />
        </div>
      </form>
    </>
  )
}

/**
 * A piece of an answer is plain text or a button. The button shows `word` but runs `types`, at
 * once and without passing through the prompt.
 */
const Lines = ({ lines, onType }: { lines: readonly Line[]; onType: (line: string) => void }) => (
  <dl className={styles.lines}>
    {lines.map(({ label, text, tone }, at) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: an answer never changes.
      <div key={at} className={tone && styles[tone]}>
        {label && <dt>{label}</dt>}
        <dd>
          {text.map((piece, i) =>
            typeof piece === 'string' ? (
              piece
            ) : (
              // biome-ignore lint/suspicious/noArrayIndexKey: the same.
              <button key={i} type="button" title={piece.types} onClick={() => onType(piece.types)}>
                {piece.word}
              </button>
            ),
          )}
        </dd>
      </div>
    ))}
  </dl>
)
