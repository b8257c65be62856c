/*
 * Shows who answers, how the connection stands, and the buttons for the list and the profile.
 * `statusOf` turns the live state into words, and the name gives way to a choice of personas while
 * nothing has been said. The caller holds which column and panel are in view, whereas a chosen
 * persona goes straight to the assistant.
 */
import { Button, IconButton } from '#ui/controls/button.tsx'
import { PillSelect } from '#ui/controls/pill-select.tsx'
import { Icon } from '#ui/icon.tsx'
import { assistant } from '../core/assistant.ts'
import { type AssistantState, selectedConvo } from '../core/state.ts'
import styles from './talk.module.css'

interface WhoAnswersProps {
  state: AssistantState
  name: string
  onConversations: () => void
  showsProfile: boolean
  onProfile: () => void
}

/**
 * The order matters: `lost` is checked before `up`, so that a broken connection isn't reported as
 * waiting for a node. Only the online state has a tip.
 */
function statusOf({ live }: AssistantState): { text: string; tip?: string } {
  if (!live) return { text: 'Connecting…' }
  if (live.lost) return { text: 'Not reached' }
  if (!live.up) return { text: 'Waiting for a node' }
  // Without counts, the tip reads "1 node on, 0 answering".
  const { nodes = 1, busy = 0 } = live
  return { text: 'Online', tip: `${nodes} ${nodes === 1 ? 'node' : 'nodes'} on, ${busy} answering` }
}

/** The top of the conversation: shows who answers, and whether they are online. */
export function WhoAnswers({ state, name, onConversations, showsProfile, onProfile }: WhoAnswersProps) {
  const { text, tip } = statusOf(state)
  // True both without a selected conversation and for one without turns.
  const isNew = !selectedConvo(state)?.said.length
  return (
    <header className={styles.who}>
      <IconButton label="Conversations" className={styles.toList} onClick={onConversations}>
        <Icon name="menu" size={20} />
      </IconButton>
      <div>
        {isNew && state.personas.length > 1 ? (
          <PillSelect
            label="Who answers"
            options={state.personas.map((persona) => [persona.id, persona.name] as const)}
            value={state.persona}
            onChange={assistant.choosePersona}
          />
        ) : (
          <b>{name}</b>
        )}
        <small title={tip} className={state.live?.up ? styles.up : undefined}>
          {text}
        </small>
      </div>
      <Button
        kind="quiet"
        title="What it knows of you, and what it never sees"
        aria-expanded={showsProfile}
        disabled={!state.isReady}
        icon={<Icon name="people" size={18} />}
        onClick={onProfile}
      >
        You
      </Button>
    </header>
  )
}
