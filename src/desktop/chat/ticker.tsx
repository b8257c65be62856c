import { useLook } from '#ui/look/look.ts'
import { openChatBox, useChat } from './chat.ts'
import { type Line, lineText } from './lines/line.ts'
import styles from './ticker.module.css'

const LINES = 12
const TEXT_MAX = 90

/** How many seconds one run takes, depending on the length of the text. */
const runSeconds = (lines: readonly Line[]): number => {
  const letters = lines.reduce((sum, line) => sum + `${line.who}: ${lineText(line)}`.length, 0)
  return Math.max(14, 0.16 * letters)
}

const cut = (text: string): string => (text.length > TEXT_MAX ? `${text.slice(0, TEXT_MAX)}…` : text)

/** Runs the latest messages of the general room through the bar of the wide desktop. */
export function ChatTicker() {
  const lines = useChat((chat) => chat.lines)
  const open = useChat((chat) => chat.open)
  const { chatBar } = useLook()
  if (chatBar === 'off' || open || lines.length === 0) return null
  const shown = lines.slice(-LINES).reverse()
  const run = (isCopy: boolean) => (
    <span aria-hidden={isCopy || undefined}>
      {shown.map((line) => (
        <button
          key={line.id}
          type="button"
          title="Open the general chat"
          tabIndex={isCopy ? -1 : undefined}
          onClick={() => openChatBox()}
        >
          <b>{line.who}</b> {cut(lineText(line))}
        </button>
      ))}
    </span>
  )
  return (
    <section aria-label="The general chat" className={styles.ticker}>
      <div style={{ animationDuration: `${runSeconds(shown)}s` }}>
        {run(false)}
        {run(true)}
      </div>
    </section>
  )
}
