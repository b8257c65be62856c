import type { HeldToken } from '#common/types/coins.ts'
import styles from './swap.module.css'
import { TokenPicture } from './token-mark.tsx'

interface TokenPicksProps {
  tokens: readonly HeldToken[]
  /** The id of the chosen token; null while the user types the id of another token. */
  picked: string | null
  onPick: (id: string) => void
  /** Lets the user type the id of a token that is not in the list. */
  onOther?: () => void
  isOther: boolean
  disabled: boolean
}

/** Buttons to choose one of the tokens that the user holds. */
export function TokenPicks({ tokens, picked, onPick, onOther, isOther, disabled }: TokenPicksProps) {
  if (tokens.length === 0 && !onOther) return null
  return (
    <fieldset aria-label="Which token" className={styles.picks} disabled={disabled}>
      {tokens.map(({ id, sym, icon }) => (
        <button key={id} type="button" aria-pressed={id === picked} onClick={() => onPick(id)}>
          <TokenPicture sym={sym} icon={icon} size={20} />${sym}
        </button>
      ))}
      {onOther && (
        <button type="button" aria-pressed={isOther} onClick={onOther}>
          Another token…
        </button>
      )}
    </fieldset>
  )
}
