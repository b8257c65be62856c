/*
 * Renders the toolbar from the tables of tools, sizes and fills, and lets the studio's state
 * decide which buttons are pressed and which groups appear. Choosing a tool goes through
 * `chooseTool`, because that may also put down a floating piece or drop the selection. Size and
 * fill have no such effects and are written with `set`. Nothing is remembered here but the row's
 * element, which is needed for scrolling.
 */
import { useEffect, useRef, useSyncExternalStore } from 'react'
import { colourText } from '../canvas/cells.ts'
import { FILLS, type Fill, SIZES, TOOLS, toolOf } from '../tools/tools.ts'
import { Mark } from './mark.tsx'
import type { Studio } from './studio.ts'
import styles from './tools.module.css'

/** The tools, and the sizes and fills that the current tool can have. */
export function Tools({ studio }: { studio: Studio }) {
  const { tool: current, size, fill, colours } = useSyncExternalStore(studio.subscribe, studio.state)
  const { hasSize } = toolOf(current)
  // Only these two have an inside to fill. A line has a size but no fill.
  const isShape = current === 'rect' || current === 'ellipse'
  /**
   * The place of the current tool. Sizes and fills get the same place, so that they come right after the tool if
   * everything is in one row.
   */
  const order = TOOLS.findIndex(({ id }) => id === current)
  const row = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another tool may have its sizes out of sight.
  useEffect(() => {
    // Effects run after React has updated the page, so the groups of the new tool are already
    // there. With 'nearest', a group that is fully in view does not move. A tool without sizes or
    // fills has no fieldset, and the loop does nothing.
    for (const beside of row.current?.querySelectorAll('fieldset') ?? [])
      beside.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [current])
  return (
    <div ref={row} className={styles.tools} role="toolbar" aria-label="Tools">
      <div>
        {TOOLS.map(({ id, name, key }, place) => (
          <button
            key={id}
            style={{ order: place }}
            type="button"
            aria-label={name}
            title={`${name} (${key})`}
            aria-pressed={id === current}
            onClick={() => studio.chooseTool(id)}
          >
            <Mark name={id} />
          </button>
        ))}
      </div>
      {hasSize && (
        <fieldset className={styles.sizes} aria-label="Size" data-tool={current} style={{ order }}>
          {SIZES.map((n) => (
            <button
              key={n}
              type="button"
              title={n === 1 ? '1 pixel' : `${n} pixels`}
              aria-pressed={n === size}
              onClick={() => studio.set({ size: n })}
            >
              <i style={{ '--n': `${3 + n * 1.25}px` } as object} />
            </button>
          ))}
        </fieldset>
      )}
      {isShape && (
        <fieldset className={styles.fills} aria-label="Fill" data-tool={current} style={{ order }}>
          {(Object.keys(FILLS) as Fill[]).map((one) => (
            <button
              key={one}
              type="button"
              title={FILLS[one]}
              aria-pressed={one === fill}
              onClick={() => studio.set({ fill: one })}
            >
              <i
                style={{
                  borderColor: colourText(colours[0]),
                  background: one === 'outline' ? 'none' : colourText(colours[one === 'both' ? 1 : 0]),
                }}
              />
            </button>
          ))}
        </fieldset>
      )}
    </div>
  )
}
