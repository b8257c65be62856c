import { type CSSProperties, type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import styles from './panel.module.css'

interface PanelProps {
  readonly label: string
  readonly hue: number
  readonly picture: ReactNode
  readonly title: string
  readonly line: string
  /** A large picture above the words. */
  readonly whole?: string
  /** The panel's buttons. */
  readonly children: ReactNode
  readonly onHeight: (pixels: number) => void
}

/** Describes the thing that the player faces, with buttons for what can be done there. */
export function Panel({ label, hue, picture, title, line, whole, children, onHeight }: PanelProps) {
  const panel = useRef<HTMLElement>(null)
  const tell = useEffectEvent(onHeight)
  useEffect(() => {
    const element = panel.current
    if (!element) return
    const sizes = new ResizeObserver(() => tell(element.offsetHeight))
    sizes.observe(element)
    return () => {
      sizes.disconnect()
      tell(0)
    }
  }, [])
  return (
    <section ref={panel} aria-label={label} className={styles.panel} style={{ '--hue': hue } as CSSProperties}>
      {whole && <StrangersPicture src={whole} alt={title} className={styles.whole} />}
      <header>
        <span>{picture}</span>
        <div>
          <h2>{title}</h2>
          <p>{line.charAt(0).toUpperCase() + line.slice(1)}</p>
        </div>
      </header>
      <div className={styles.ways}>{children}</div>
    </section>
  )
}

/** Holds a world and its panel, and tells the stylesheet how high the panel is. What the panel would cover moves up. */
export function PanelGround({ children }: { children: (onHeight: (pixels: number) => void) => ReactNode }) {
  const [high, setHigh] = useState(0)
  return (
    <div className={styles.ground} style={{ '--panel-high': `${high}px` } as CSSProperties}>
      {children(setHigh)}
    </div>
  )
}
