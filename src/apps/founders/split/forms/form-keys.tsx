import type { MouseEvent } from 'react'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import type { Books } from '../use-books.ts'

interface FormKeysProps {
  books: Books
  /** What the form does, as the books know it. */
  action: string
  yes: string
  onYes: (event: MouseEvent) => void
  onClose: () => void
}

/** The foot of each form of the books: what went wrong, the way on, and the way back. */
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
