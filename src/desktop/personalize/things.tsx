/*
 * Shows a pill for each thing that can be on the desktop, and tiles for the picture on the
 * taskbar. It keeps no state: what is pressed follows from the look, and each press sends one
 * changed field through `change`. The second part depends on `held`: null gives a waiting line, an
 * empty list an explanation, and a filled list the tiles.
 */
import { Pill } from '#ui/controls/pill.tsx'
import { DESK_THINGS } from '#ui/look/things.ts'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import type { LookEdit } from './edit.ts'
import type { HeldPicture } from './held-pictures.ts'
import styles from './personalize.module.css'
import { Tile } from './tile.tsx'

interface ThingsProps extends LookEdit {
  /**
   * The pictures on chain that the user holds; null while they are being read. One of them can walk along the taskbar.
   */
  held: readonly HeldPicture[] | null
  /**
   * Called with the address of a picture that fails to load. The parent then takes it out of
   * `held`, so its tile disappears.
   */
  onBroken: (url: string) => void
}

/** Lets the user choose what is on a wide desktop, and which picture walks along its taskbar. */
export function Things({ look: { things, vyk }, change, held, onBroken }: ThingsProps) {
  // Builds a new list and leaves the look's own unchanged. Turning 'clock' off in `['clock',
  // 'price']` gives `['price']`; turning it on again gives `['price', 'clock']`, as a new thing
  // goes to the end.
  const turn = (id: string) =>
    change({ things: things.includes(id) ? things.filter((one) => one !== id) : [...things, id] })
  return (
    <section>
      <h2>On the desktop</h2>
      <fieldset aria-label="things on the desktop" className={styles.pills}>
        {DESK_THINGS.map(({ id, name, says }) => (
          <Pill key={id} title={says} pressed={things.includes(id)} onClick={() => turn(id)}>
            {name}
          </Pill>
        ))}
      </fieldset>
      {things.length > 0 && <p className={styles.hint}>Drag one to where you want it. It stays there.</p>}

      <h3>A vyk on the taskbar</h3>
      {held === null && <p className={styles.hint}>Looking at what you hold…</p>}
      {held?.length === 0 && (
        <p className={styles.hint}>
          A picture that you hold on chain can walk along the taskbar: a Derev, say, or a Glimwick.
        </p>
      )}
      {held && held.length > 0 && (
        <fieldset aria-label="the picture that walks along the taskbar" className={styles.tiles}>
          <Tile name="None" pressed={vyk === null} onPress={() => change({ vyk: null })} />
          {held.map(({ url, name }) => (
            <Tile key={url} name={name} pressed={vyk?.url === url} onPress={() => change({ vyk: { url, name } })}>
              <StrangersPicture
                src={url}
                alt=""
                loading="lazy"
                referrerPolicy="no-referrer"
                onError={() => onBroken(url)}
              />
            </Tile>
          ))}
        </fieldset>
      )}
    </section>
  )
}
