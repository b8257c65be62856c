/*
 * Lets the user choose a wallpaper (a preset, a colour, a picture of their own, a moving one or a
 * held picture) and set its fit and darkness. Each choice ends in `put`, which replaces the
 * wallpaper in the look. A new file takes a longer way: `OwnPicture` passes it to the `own`
 * action, which stores it, reports its address to the parent and then puts it on. The section
 * shows that action's progress and error.
 */
import { useRef } from 'react'
import { now } from '#common/clock.ts'
import type { LookSettings, Wallpaper } from '#common/types/look.ts'
import { Choices } from '#ui/controls/choices.tsx'
import { LIVE_WALLS } from '#ui/look/live-walls.ts'
import { saveWallPicture, wallPictureStamp, wallPictureUrl } from '#ui/look/wall-picture.ts'
import { WALL_PRESETS } from '#ui/look/walls.ts'
import { ErrorLine } from '#ui/notice.tsx'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { useAction } from '#ui/use-action.ts'
import { Land } from '../wallpapers/land/land.tsx'
import { LiveWall } from '../wallpapers/live-wall.tsx'
import type { LookEdit } from './edit.ts'
import type { HeldPicture } from './held-pictures.ts'
import styles from './personalize.module.css'
import { Tile } from './tile.tsx'

/**
 * The keys are the values stored in the look, and the type demands a label for each of them.
 */
const FITS: Readonly<Record<LookSettings['fit'], string>> = {
  fill: 'Fill',
  fit: 'Fit',
  center: 'Center',
  tile: 'Tile',
  stretch: 'Stretch',
}

interface WallpapersProps extends LookEdit {
  /** The address of the user's stored picture, if there is one. */
  picture: string | null
  /**
   * Gets the new address once a file has been stored; the parent passes it back as `picture`.
   */
  onPicture: (url: string | null) => void
  /**
   * Also empty while the pictures are still being read, so their heading only appears once there
   * is something to show.
   */
  held: readonly HeldPicture[]
  /** Called with the address of a picture in `held` that can't be shown. */
  onBroken: (url: string) => void
}

export function Wallpapers({ look, change, picture, onPicture, held, onBroken }: WallpapersProps) {
  // `dim` is a fraction, but the slider works in whole percents: 0.35 shows as 35, and moving to
  // 40 stores 0.4. The rounding there hides floating-point remainders, as 0.55 * 100 is slightly
  // more than 55.
  const { wall, dim, fit } = look
  // Takes a complete wallpaper, because the kinds have different fields: merging would leave the
  // `id` of a preset behind on a colour.
  const put = (next: Wallpaper) => change({ wall: next })
  // The order matters: saving yields the stamp, the stamp yields the address, and the look changes
  // last. If a step fails, the look keeps its old wallpaper.
  const own = useAction(async (file: File) => {
    const stamp = await saveWallPicture(file)
    onPicture(await wallPictureUrl(stamp))
    put({ kind: 'picture', v: stamp })
  })
  // Not every kind of wallpaper has an `id`, so TypeScript needs the `in` check before the
  // comparison. The kind is compared as well, so that a preset and a moving wallpaper with equal
  // ids would not both be pressed.
  const isOf = (kind: Wallpaper['kind'], id: string) => wall.kind === kind && 'id' in wall && wall.id === id
  return (
    <section>
      <h2>Wallpaper</h2>
      <div className={styles.tiles}>
        {WALL_PRESETS.map(({ id, name, css }) => (
          <Tile
            key={id}
            name={name}
            pressed={isOf('preset', id)}
            onPress={() => put({ kind: 'preset', id })}
            background={css}
          >
            {id === 'quenrix' && <Land wall={null} floor={8} dot={1} />}
          </Tile>
        ))}
        <label className={styles.tile} title="a color of your own" data-pressed={wall.kind === 'color'}>
          <span className={styles.wall} style={wall.kind === 'color' ? { background: wall.color } : undefined}>
            <input
              type="color"
              value={wall.kind === 'color' ? wall.color : '#2a1d44'}
              onChange={({ target }) => put({ kind: 'color', color: target.value })}
            />
          </span>
          A color
        </label>
        <OwnPicture look={look} picture={picture} put={put} busy={own.busy} onFile={own.run} />
      </div>
      {own.busy && <p className={styles.hint}>Reading the picture…</p>}
      <ErrorLine text={own.error} onClear={own.clearError} />

      <h2>Moving</h2>
      <div className={styles.tiles}>
        {LIVE_WALLS.map(({ id, name, says, base }) => (
          <Tile
            key={id}
            name={name}
            title={says}
            label={`${name}, a wallpaper that moves`}
            pressed={isOf('live', id)}
            onPress={() => put({ kind: 'live', id })}
            background={base}
          >
            <LiveWall id={id} sample />
          </Tile>
        ))}
      </div>
      {wall.kind === 'live' && (
        <p className={styles.hint}>
          It rests while Quenrix is hidden, and holds still if this device asks for less motion.
        </p>
      )}

      {held.length > 0 && (
        <>
          <h2>Pictures you hold</h2>
          <div className={styles.tiles}>
            {held.map(({ url, name }) => (
              <Tile
                key={url}
                name={name}
                pressed={wall.kind === 'held' && wall.url === url}
                onPress={() => put({ kind: 'held', url, name })}
              >
                <StrangersPicture
                  src={url}
                  alt=""
                  loading="lazy"
                  referrerPolicy="no-referrer"
                  onError={() => onBroken(url)}
                />
              </Tile>
            ))}
          </div>
        </>
      )}

      {(wall.kind === 'picture' || wall.kind === 'held') && (
        <div className={styles.row}>
          <span>Fit</span>
          <Choices label="how the picture fits" options={FITS} value={fit} onChange={(next) => change({ fit: next })} />
        </div>
      )}
      <label className={styles.row}>
        <span>Darker</span>
        <span className={styles.slider}>
          <input
            type="range"
            min={0}
            max={70}
            step={5}
            aria-label="how much darker the wallpaper is"
            value={Math.round(dim * 100)}
            onChange={({ target }) => change({ dim: Number(target.value) / 100 })}
          />
          {Math.round(dim * 100)}%
        </span>
      </label>
    </section>
  )
}

interface OwnPictureProps {
  look: LookSettings
  picture: string | null
  put: (wall: Wallpaper) => void
  /**
   * While this is true the tile is disabled, so it can't start another choice before the current
   * file is stored.
   */
  busy: boolean
  onFile: (file: File) => void
}

/**
 * A press makes the user's stored picture the wallpaper. If that is already so, or if none is stored, the user picks
 * one.
 */
function OwnPicture({ look, picture, put, busy, onFile }: OwnPictureProps) {
  // The file input is hidden, so the tile opens its picker through this reference.
  const input = useRef<HTMLInputElement>(null)
  const isWall = look.wall.kind === 'picture'
  const press = () => {
    // Putting the stored picture back reuses its stamp, as the picture itself hasn't changed. The
    // current time serves only if there is no stamp.
    if (picture && !isWall) put({ kind: 'picture', v: wallPictureStamp() || now() })
    else input.current?.click()
  }
  return (
    <>
      <Tile
        name={picture ? (isWall ? 'Change picture' : 'Your picture') : '+ Your picture'}
        title={picture ? 'your picture: press again to pick another' : 'a picture of your own'}
        pressed={isWall}
        disabled={busy}
        onPress={press}
        background={picture ? `url("${picture}") center / cover` : undefined}
      />
      <input
        ref={input}
        type="file"
        accept="image/*"
        hidden
        aria-label="your picture"
        onChange={({ target }) => {
          // `files` can be null or empty, which leaves `file` undefined. The file must be taken
          // out before the value is cleared, because clearing also empties the input's list.
          const [file] = target.files ?? []
          // Lets the user pick the same file again.
          target.value = ''
          if (file) onFile(file)
        }}
      />
    </>
  )
}
