import type { ReactNode } from 'react'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Card } from '#ui/lists/card.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import styles from './pools.module.css'
import type { PoolWork } from './use-question.ts'

interface PoolPanelProps {
  title: string
  hint: string
  work: PoolWork
  children: ReactNode
}

/** A panel with an action on a coin's pool. It asks the user before the action, and shows how the action went. */
export const PoolPanel = ({ title, hint, work, children }: PoolPanelProps) => (
  <Card className={styles.panel}>
    <h2>
      {title} <small>{hint}</small>
    </h2>
    {children}
    {work.task.working && <Notice>{work.task.working}</Notice>}
    {work.task.done && <Notice tone="good">{work.task.done}</Notice>}
    <ErrorLine text={work.task.error} />
    {work.asked && (
      <Ask
        question={work.asked.question}
        line={work.asked.line}
        yes={work.asked.yes}
        onYes={work.agree}
        onClose={work.drop}
      />
    )}
  </Card>
)
