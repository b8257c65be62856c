/*
 * Draws one message with a button for each reaction, a button to react and, if `menu` names a
 * side, a row of quick reactions. It keeps no state: clicks go up through `calls`, and their
 * effect comes back as a new `line` or `menu`. `memo` compares the props by identity, so `calls`
 * has to stay the same object, and an unchanged line must not be copied.
 */
import { memo } from 'react'
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { useLayer } from '../box/layers.ts'
import type { Line } from '../lines/line.ts'
import { Said } from '../lines/said.tsx'
import styles from './general.module.css'

/** The reactions that the menu of a message offers. */
const QUICK_REACTIONS = ['👍', '❤️', '😂', '🔥', '😮', '😢', '🦊', '🐺'] as const

/** Which message has its quick reactions open, and whether they are shown above or below it. */
export interface Menu {
  id: number
  side: 'above' | 'below'
}

export interface LineCalls {
  /**
   * A toggle: the same call gives a reaction and takes it back.
   */
  onReact(line: Line, emoji: string): void
  /**
   * null closes the menu. Another value replaces the open menu, so two are not open at once.
   */
  onMenu(menu: Menu | null): void
  onAnyEmoji(id: number): void
  onName(address: string): void
  onPicture(src: string): void
}

interface GeneralLineProps {
  line: Line
  follows: boolean
  /**
   * The user's address, by which their own reactions are shown as pressed; "" if there is none.
   */
  me: string
  /**
   * Just the side, not the whole `Menu`: for lines whose menu stays closed this remains null, so
   * `memo` can skip them.
   */
  menu: Menu['side'] | null
  calls: LineCalls
}

/** One message of the general room. It is not drawn again when other messages arrive. */
export const GeneralLine = memo(({ line, follows, me, menu, calls }: GeneralLineProps) => {
  const reactions = Object.entries(line.reactions)
  return (
    <div className={follows ? styles.line : `${styles.line} ${styles.first}`} data-menu={menu ?? undefined}>
      <Said line={line} follows={follows} onName={calls.onName} onPicture={calls.onPicture}>
        {reactions.length > 0 && (
          <p className={styles.reactions}>
            {reactions.map(([emoji, people]) => (
              <button
                key={emoji}
                type="button"
                title={`${people.length} ${people.length === 1 ? 'person' : 'people'}`}
                aria-pressed={people.includes(me)}
                onClick={() => calls.onReact(line, emoji)}
              >
                {emoji} {people.length}
              </button>
            ))}
          </p>
        )}
      </Said>
      <IconButton
        label={`React to ${line.who}`}
        aria-expanded={menu !== null}
        className={styles.react}
        onClick={({ currentTarget }) => {
          // In the lower half of the window, the menu opens upwards, where there is more room. If
          // the window is 800 pixels high, a button at 500 gets "above" and one at 300 gets
          // "below".
          const side = currentTarget.getBoundingClientRect().top > innerHeight / 2 ? 'above' : 'below'
          calls.onMenu(menu ? null : { id: line.id, side })
        }}
      >
        <Icon name="react" size={20} />
      </IconButton>
      {menu && <QuickReactions line={line} side={menu} calls={calls} />}
    </div>
  )
})

/**
 * This is a component of its own so that its hook runs only while the menu is open. `GeneralLine`
 * could not call a hook under a condition.
 */
function QuickReactions({ line, side, calls }: { line: Line; side: Menu['side']; calls: LineCalls }) {
  useLayer(() => calls.onMenu(null))
  return (
    <div
      role="menu"
      aria-label="React with"
      className={side === 'above' ? `${styles.menu} ${styles.above}` : styles.menu}
    >
      {QUICK_REACTIONS.map((emoji) => (
        <button key={emoji} type="button" role="menuitem" onClick={() => calls.onReact(line, emoji)}>
          {emoji}
        </button>
      ))}
      <button type="button" role="menuitem" title="Any emoji" onClick={() => calls.onAnyEmoji(line.id)}>
        <Icon name="add" size={18} />
      </button>
    </div>
  )
}
