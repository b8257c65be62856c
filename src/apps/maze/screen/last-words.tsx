// A box in which a dead player can type last words. They are shown on the player's skull.
import { useState } from 'react'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { WORDS_MOST } from '../play/harm.ts'
import styles from './last-words.module.css'

export function LastWords({ onLeave }: { readonly onLeave: (words: string) => void }) {
  const [words, setWords] = useState('')
  return (
    <form
      className={styles.words}
      onSubmit={(event) => {
        // Without this, the browser would submit the form itself and load the page anew.
        event.preventDefault()
        onLeave(words)
      }}
      onKeyDown={(event) => {
        // Letters such as M and Q are also controls of the maze, so key presses stop here instead
        // of bubbling farther up the page.
        event.stopPropagation()
        // Escape drops whatever was typed and passes on empty words, as "Say nothing" does.
        if (event.key === 'Escape') onLeave('')
      }}
    >
      <Field
        label="Your last words, left on your skull for everyone who passes"
        placeholder="say something, or nothing"
        maxLength={WORDS_MOST}
        autoComplete="off"
        value={words}
        onChange={setWords}
        focused
      />
      <Buttons>
        <Button onClick={() => onLeave('')}>Say nothing</Button>
        <Button kind="main" type="submit">
          Leave them
        </Button>
      </Buttons>
    </form>
  )
}
