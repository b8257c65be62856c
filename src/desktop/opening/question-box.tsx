import { useEffect, useId, useState } from 'react'
import { later } from '#common/clock.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import ask from '#ui/dialogs/ask.module.css'
import dialog from '#ui/dialogs/dialog.module.css'
import { Modal } from '#ui/dialogs/modal.tsx'
import styles from './question-box.module.css'
import { answerQuestion, useQuestion } from './questions.ts'

/** How long to ignore presses at first, because they may have been meant for what was here before. */
const READY_AFTER_MS = 500

/** The question that a page or a small app asks. */
export function QuestionBox() {
  const question = useQuestion()
  return question && <Box key={question.id} {...question} />
}

function Box({ id, title, detail, danger = false, from }: NonNullable<ReturnType<typeof useQuestion>>) {
  const heading = useId()
  const [isReady, setReady] = useState(false)
  useEffect(() => later(READY_AFTER_MS, () => setReady(true)), [])
  const answer = (yes: boolean) => isReady && answerQuestion(id, yes)
  return (
    <Modal labelledBy={heading} busy={!isReady} onClose={() => answer(false)} className={dialog.below ?? ''}>
      <div className={`${dialog.frame} ${ask.ask}`}>
        <header>
          {from && <small className={styles.from}>{from} asks you</small>}
          <h2 id={heading}>{title}</h2>
        </header>
        <pre className={styles.detail}>{detail}</pre>
        <Buttons>
          <Button wide onClick={() => answer(false)}>
            No
          </Button>
          <Button wide kind={danger ? 'danger' : 'main'} onClick={() => answer(true)}>
            {danger ? 'Yes, do it' : 'Yes'}
          </Button>
        </Buttons>
      </div>
    </Modal>
  )
}
