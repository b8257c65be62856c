/*
 * Shows a tool call of an answer as a chip and looks for its result among the turn's `tools`. With
 * a result, the chip unfolds to show what was found. Without one, it shows a clock while the
 * answer streams and a failure mark once it has ended.
 */
import { Icon } from '#ui/icon.tsx'
import { foldedInput, type ToolCall, type Turn } from '../core/conversation.ts'
import { type DetailSwap, restoreDetails } from '../core/details/stand-ins.ts'
import styles from './talk.module.css'

const TOOL_LABELS: Readonly<Record<string, string>> = { math: 'Math', chain: 'The chain', dravo: 'Dravo' }

interface ToolChipProps {
  /** The call with the user's real details, not the made-up ones that the assistant sees. */
  call: ToolCall
  turn: Turn
  swaps: readonly DetailSwap[]
  streaming: boolean
}

/** A tool that the answer called, and what it found. */
export function ToolChip({ call: { name, input }, turn: { tools = [] }, swaps, streaming }: ToolChipProps) {
  // The turn keeps the input with made-up details, so the real ones are put back and the text is
  // folded before it is compared with the call's. If the same call was made twice, both chips show
  // the first result.
  const ran = tools.find((tool) => tool.name === name && foldedInput(restoreDetails(tool.input, swaps)) === input)
  const label = Object.hasOwn(TOOL_LABELS, name) ? TOOL_LABELS[name] : name
  const summary = (
    <>
      <Icon name={ran ? 'done' : streaming ? 'clock' : 'bad'} size={16} />
      <span>
        <b>{label}</b> {input}
        {!ran && <small> {streaming ? 'working it out…' : 'not worked out'}</small>}
      </span>
    </>
  )
  if (!ran) return <p className={styles.chip}>{summary}</p>
  return (
    <details className={styles.chip}>
      <summary>
        {summary}
        <Icon name="open" size={16} />
      </summary>
      <p>{restoreDetails(ran.found, swaps)}</p>
    </details>
  )
}
