import { type ReactNode, useRef } from 'react'
import { Button } from '#ui/button.tsx'

export const WALLET_FILES = '.json,application/json'

interface FileButtonProps {
  accept: string
  disabled?: boolean
  onFile: (file: File) => void
  children: ReactNode
}

/** A button that asks for a file and acts on it at once. */
export function FileButton({ accept, disabled, onFile, children }: FileButtonProps) {
  const input = useRef<HTMLInputElement>(null)
  return (
    <>
      <Button disabled={disabled} onClick={() => input.current?.click()}>
        {children}
      </Button>
      <input
        ref={input}
        type="file"
        hidden
        accept={accept}
        onChange={({ target }) => {
          const [file] = target.files ?? []
          // The same file can be chosen again after a failure.
          target.value = ''
          if (file) onFile(file)
        }}
      />
    </>
  )
}
