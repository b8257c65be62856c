import type { MouseEvent } from 'react'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import type { Books } from '../use-books.ts'

interface FormKeysProps {
  books: Books
  /** The key of the form's action in `books`. */
  action: string
  yes: string
  onYes: (event: MouseEvent) => void
  onClose: () => void
}

/** The foot of a form in the books: what went wrong, the button that goes on, and the one that cancels. */
export const FormKeys = ({ books, action, yes, onYes, onClose }: FormKeysProps) => (
  <>
    <ErrorLine text={books.error?.key === action ? books.error.text : null} />
    <Buttons>
      <Button kind="main" busy={books.busy === action} disabled={books.busy !== null} onClick={onYes}>
        {yes}
      </Button>
      <Button
        disabled={books.busy !== null}
        onClick={() => {
          books.clear()
          onClose()
        }}
      >
        Cancel
      </Button>
    </Buttons>
  </>
)
