/*
 * Lists the conversations, with a button above them to start a new one. Opening goes through the
 * caller's `onOpen`, while forgetting goes straight to the shared assistant. While an answer is
 * arriving, no new conversation can be started, and neither the one being answered nor the
 * selected one can be forgotten. The others can still be opened or forgotten.
 */
import { timeOrDay } from '#common/texts/ages.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { assistant } from '../core/assistant.ts'
import type { AssistantState } from '../core/state.ts'
import styles from './talk.module.css'

interface ConversationsProps {
  state: AssistantState
  /** Called with null for a new conversation. */
  onOpen: (id: string | null) => void
}

/**
 * `|| undefined` leaves `aria-current` out of the rows that aren't selected.
 */
export const Conversations = ({ state: { convos, selected, answering }, onOpen }: ConversationsProps) => (
  <nav aria-label="Conversations" className={styles.list}>
    <Button
      kind="quiet"
      icon={<Icon name="add" size={18} />}
      disabled={answering !== null}
      onClick={() => onOpen(null)}
    >
      New chat
    </Button>
    <ul>
      {convos.map(({ id, title, t }) => (
        <li key={id} aria-current={id === selected || undefined}>
          <button type="button" title={title} onClick={() => onOpen(id)}>
            <b>{title}</b>
            <small>{timeOrDay(t / 1000)}</small>
          </button>
          <IconButton
            label="Forget this conversation"
            disabled={answering !== null && [answering, selected].includes(id)}
            onClick={() => assistant.forget(id)}
          >
            <Icon name="close" size={16} />
          </IconButton>
        </li>
      ))}
    </ul>
  </nav>
)
