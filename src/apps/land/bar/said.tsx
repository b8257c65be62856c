import { Button } from '#ui/controls/button.tsx'
import styles from './bar.module.css'

/** Shows a message over the map until the user presses OK. */
export const Said = ({ text, onClear }: { text: string | null; onClear: () => void }) => (
  <div role="status">
    {text && (
      <p className={styles.said}>
        <span>{text}</span>
        <Button kind="quiet" onClick={onClear}>
          OK
        </Button>
      </p>
    )}
  </div>
)
