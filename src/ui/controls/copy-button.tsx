import { type ComponentProps, useState } from 'react'
import { later } from '#common/clock.ts'
import { Button } from './button.tsx'
import { copyText } from './copy-text.ts'

type CopyButtonProps = Omit<ComponentProps<typeof Button>, 'onClick'> & { text: string }

/** A button that copies `text`, and says "Copied" for a moment. */
export function CopyButton({ text, children = 'Copy', ...rest }: CopyButtonProps) {
  const [copied, setCopied] = useState(false)
  const copy = async () => {
    if (!(await copyText(text))) return
    setCopied(true)
    later(1500, () => setCopied(false))
  }
  return (
    <Button {...rest} onClick={copy}>
      {/* Screen readers announce "Copied", but not the button's usual words when they come back. */}
      <span aria-live={copied ? 'polite' : 'off'}>{copied ? 'Copied' : children}</span>
    </Button>
  )
}
