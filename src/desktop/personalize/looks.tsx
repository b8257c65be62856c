/*
 * Offers whole looks as tiles: the built-in ones first, then the user's saved ones, each of those
 * with a button that forgets it. The saved list is kept in storage and mirrored in state. Saving
 * and forgetting both return the list as it was just stored, and that becomes the new state.
 * Pressing a tile lays its parts over the current look and saves the result.
 */
import { useState } from 'react'
import type { LookSettings } from '#common/types/look.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { wallpaperCss } from '#ui/look/apply-look.ts'
import { legibleAccent, parseHexColor } from '#ui/look/colors.ts'
import { DEFAULT_LOOK, saveLook } from '#ui/look/look.ts'
import { THEMES } from '#ui/look/themes.ts'
import { useTamePicture } from '#ui/pictures/use-tame-picture.ts'
import { hasLand, Land, liveIdOf } from '../wallpapers/land/land.tsx'
import { LiveWall } from '../wallpapers/live-wall.tsx'
import styles from './personalize.module.css'
import {
  BUILT_IN_LOOKS,
  forgetLook,
  type LookParts,
  loadSavedLooks,
  type SavedLook,
  sameLookParts,
  saveCurrentLook,
  wearLook,
} from './saved-looks.ts'
import { Tile } from './tile.tsx'

/**
 * Complete looks to choose from, including the user's own. `picture` is the address of the stored wallpaper picture.
 */
export function Looks({ look, picture }: { look: LookSettings; picture: string | null }) {
  // React calls the function for the first state only, so storage isn't read again at each render.
  const [saved, setSaved] = useState(loadSavedLooks)
  const show = (one: SavedLook) => <LookTile key={one.id} look={look} one={one} picture={picture} />
  return (
    <section>
      <h2>Looks</h2>
      <fieldset aria-label="looks" className={styles.tiles}>
        {BUILT_IN_LOOKS.map(show)}
        {saved.map((one) => (
          <div key={one.id} className={styles.own}>
            {show(one)}
            <IconButton
              label={`forget ${one.name}`}
              title="forget this look"
              className={styles.forget}
              onClick={() => setSaved(forgetLook(one.id))}
            >
              <Icon name="close" size={14} />
            </IconButton>
          </div>
        ))}
      </fieldset>
      <div className={styles.beside}>
        <Button onClick={() => setSaved(saveCurrentLook(look))}>Save this look</Button>
        <small>
          Kept on this machine, six at most. A look is the wallpaper, the colors and what is on the desktop.
        </small>
      </div>
    </section>
  )
}

/**
 * Whether the tile is pressed depends on its parts, not on a remembered id: changing the accent
 * elsewhere releases it, and two looks with equal parts are both pressed.
 */
function LookTile({ look, one, picture }: { look: LookSettings; one: SavedLook; picture: string | null }) {
  const { name, parts } = one
  const { wall } = parts
  const live = liveIdOf(wall)
  // A hook can't be called conditionally, so it runs for each tile and gets undefined unless the
  // wallpaper is a held picture.
  const held = useTamePicture(wall.kind === 'held' ? wall.url : undefined)
  return (
    <Tile
      name={name}
      title={`put on ${name}`}
      pressed={sameLookParts(look, parts)}
      onPress={() => saveLook(wearLook(look, parts))}
      background={groundOf(parts, wall.kind === 'held' ? (held ?? null) : picture)}
    >
      {live && <LiveWall id={live} sample />}
      {hasLand(wall) && <Land wall={live} floor={8} dot={1} />}
      <Bars parts={parts} />
    </Tile>
  )
}

/**
 * A theme id that isn't in the list gets the colours of the first theme.
 */
const themeOf = ({ theme }: LookParts) => (THEMES.find(({ id }) => id === theme) ?? THEMES[0])?.vars

/**
 * The background of a look's tile. If the wallpaper has no CSS, this is the plain desk with a glow of the accent
 * colour.
 */
function groundOf(parts: LookParts, picture: string | null): string {
  // The default look supplies the settings that a saved look lacks, such as `dim` and `fit`, so
  // the user's current values don't affect the tile.
  const wall = wallpaperCss({ ...DEFAULT_LOOK, wall: parts.wall }, picture)
  const glow = parseHexColor(legibleAccent(parts.accent))?.join(', ')
  return wall || `radial-gradient(circle at 20% 15%, rgba(${glow}, 0.2), transparent 60%), ${themeOf(parts)?.desk}`
}

/**
 * Draws the theme's two surface colours and the accent, which goes through `legibleAccent` just as
 * the glow in `groundOf` does.
 */
function Bars({ parts }: { parts: LookParts }) {
  const vars = themeOf(parts)
  return [vars?.ground, vars?.raised, legibleAccent(parts.accent)].map((color, at) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: always these three.
    <i key={at} style={{ background: color }} />
  ))
}
