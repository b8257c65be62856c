/*
 * Shows one picture large and, if there are several, a row of small ones to choose from. The
 * references are turned into addresses first, and the chosen index counts in that resulting list,
 * not in the references. Without an address to show, the large picture is rendered with its
 * fallback icon and without a button, as there is nothing to open.
 */
import { useState } from 'react'
import { marketPictureUrl } from '#people/pictures/references.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { Icon, type IconName } from '#ui/icon.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { MarketPicture } from '../picture.tsx'
import styles from './listing.module.css'

interface PicturesProps {
  imgs: readonly string[]
  fallback: IconName
  onBack: () => void
}

/** A large picture with others to choose from. Pressing the large one opens it outside the app. */
export function Pictures({ imgs, fallback, onBack }: PicturesProps) {
  const [chosen, choose] = useState(0)
  // A reference without an address becomes an empty array, which flatMap drops. If the second of
  // three has none, the other two end up at 0 and 1, and are labelled Picture 1 and Picture 2.
  const pictures = imgs.flatMap((reference) => marketPictureUrl(reference) ?? [])
  // This is undefined if no reference gave an address, which is why the button below depends on
  // it.
  const shown = pictures[chosen]
  const large = <MarketPicture now src={shown} fallback={fallback} className={styles.large} />
  return (
    <figure className={styles.shot}>
      {shown ? (
        <button
          type="button"
          className={styles.show}
          aria-label="Open the picture outside the app"
          onClick={() => openExternalUrl(shown)}
        >
          {large}
        </button>
      ) : (
        large
      )}
      <Pill data-back className={styles.back} onClick={onBack}>
        <Icon name="back" size={18} />
        back
      </Pill>
      {pictures.length > 1 && (
        <div className={styles.small}>
          {pictures.map((src, at) => (
            <button
              key={src}
              type="button"
              aria-label={`Picture ${at + 1}`}
              aria-pressed={at === chosen}
              onClick={() => choose(at)}
            >
              <MarketPicture src={src} fallback={fallback} />
            </button>
          ))}
        </div>
      )}
    </figure>
  )
}
