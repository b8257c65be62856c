// The keys below the picture: what the game offers now, and the way out.
import type { Ref } from 'react'
import { Button } from '#ui/controls/button.tsx'
import type { Button as Key } from '../game.ts'
import styles from './casino.module.css'

interface KeysProps {
  ref?: Ref<HTMLElement>
  keys: readonly Key[]
  /** "Leave", or what the way out is called here. */
  out: string
  onPress: (at: number, label: string) => void
  onLeave: () => void
}

export const Keys = ({ ref, keys, out, onPress, onLeave }: KeysProps) => (
  <footer ref={ref} className={styles.keys}>
    {keys.map(({ label, kind, off }, at) => (
      <Button
        // biome-ignore lint/suspicious/noArrayIndexKey: a key keeps its place while its words change.
        key={at}
        kind={kind === 'main' ? 'main' : 'plain'}
        data-quiet={kind === 'quiet'}
        disabled={off}
        onClick={() => onPress(at, label)}
      >
        {label}
      </Button>
    ))}
    <Button kind={keys.length ? 'quiet' : 'plain'} onClick={onLeave}>
      {out}
    </Button>
  </footer>
)
