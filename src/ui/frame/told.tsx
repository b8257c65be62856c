import { useEffect, useEffectEvent } from 'react'
import { plainErrorText } from '#common/errors.ts'
import { Button, IconButton } from '../controls/button.tsx'
import { Icon } from '../icon.tsx'
import styles from './told.module.css'

interface ToldProps {
  tone: 'good' | 'bad'
  /** Without a text, nothing is shown. */
  text: string | null | undefined
  /** Called by the button "Try again", which is only there if you pass this. */
  again?: () => void
  onClear: () => void
}

/**
 * Shows how the last press went. Good news disappears at the next press anywhere. A failure stays until the user closes
 * it or starts something new.
 */
export function Told({ tone, text, again, onClear }: ToldProps) {
  const clear = useEffectEvent(onClear)
  const passes = tone === 'good' && Boolean(text)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each text needs a listener of its own.
  useEffect(() => {
    if (!passes) return
    const pressed = () => clear()
    document.addEventListener('click', pressed, { capture: true, once: true })
    return () => document.removeEventListener('click', pressed, { capture: true })
  }, [passes, text])
  return (
    <div role={tone === 'bad' ? 'alert' : 'status'}>
      {text && (
        <p className={`${styles.told} ${styles[tone]}`}>
          <Icon name={tone === 'bad' ? 'bad' : 'done'} size={20} />
          <span>{tone === 'bad' ? plainErrorText(text) : text}</span>
          {again && (
            <Button kind="quiet" onClick={again}>
              Try again
            </Button>
          )}
          <IconButton label="Close" onClick={onClear}>
            <Icon name="close" size={16} />
          </IconButton>
        </p>
      )}
    </div>
  )
}
