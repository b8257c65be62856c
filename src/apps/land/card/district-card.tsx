// The layout of a district's card. What the card says, and what can be done there, is passed in.
import { type ReactNode, type Ref, useState } from 'react'
import type { MapLine } from '../data/words.ts'
import { Lines } from '../map/lines.tsx'
import styles from './card.module.css'
import { LandSheet } from './land-sheet.tsx'

interface DistrictCardProps {
  readonly ref?: Ref<HTMLElement>
  readonly title: string
  /** A line under the title. */
  readonly note: ReactNode
  readonly lines: readonly MapLine[]
  readonly picture?: { readonly src: string; readonly alt: string } | null
  /** Rows of a name and a value. If a value is null, only the name is shown. */
  readonly facts: readonly (readonly [name: ReactNode, value: ReactNode])[]
  /**
   * Hides the description of the district. Used while a plot is being founded, and until the user closes the result.
   */
  readonly brief?: boolean
  readonly onClose: () => void
  /** The part below the description: buttons, plots for sale, the list of plots. */
  readonly children?: ReactNode
}

export function DistrictCard({ lines, picture, facts, brief, children, ...sheet }: DistrictCardProps) {
  const [folded, setFolded] = useState(false)
  return (
    <LandSheet {...sheet} folded={folded} onFold={() => setFolded(!folded)}>
      {!brief && (
        <>
          <Lines lines={lines} />
          {picture && <img src={picture.src} alt={picture.alt} className={styles.picture} />}
          <dl className={styles.facts}>
            {facts.map(([name, value], at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a card stay in their order.
              <div key={at}>
                <dt>{name}</dt>
                <dd>{value}</dd>
              </div>
            ))}
          </dl>
        </>
      )}
      {children}
    </LandSheet>
  )
}
