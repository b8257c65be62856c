import { IconButton } from '#ui/controls/button.tsx'
import { AppTop } from '#ui/frame/app-frame.tsx'
import { CityIcon } from '../../icons/city-icon.tsx'
import { CITY_DIALOGS } from '../dialogs.tsx'
import type { CityGame } from '../game.ts'
import type { SaveLine } from '../saving/save-line.ts'
import { CityName, SaveText } from './chips.tsx'
import styles from './title-bar.module.css'

/**
 * The window's own bar on a phone: the city's name, and the buttons to leave, walk and save. This makes more room for
 * the map.
 */
export function TitleBar({ game, save }: { game: CityGame; save: SaveLine }) {
  const { city, open } = game
  const { street } = CITY_DIALOGS
  return (
    <AppTop
      onBack={() => game.leave()}
      back="Back to your cities"
      title={
        <span className={styles.name}>
          <CityName game={game} />
          {/* Leave out "on chain": the whole text would not fit, and the button beside it has a chain on it. */}
          <SaveText line={{ ...save, text: save.text.replace(' on chain', '') }} />
        </span>
      }
      tools={
        <>
          {street && (
            <IconButton label="Walk the streets" onClick={() => open(street(null), { alone: true })}>
              <CityIcon name="walk" size={22} />
            </IconButton>
          )}
          {city && (
            <IconButton
              label="Save to chain"
              className={styles.chain}
              data-due={save.tone === 'dirty'}
              disabled={city.saving !== null}
              onClick={game.save}
            >
              <CityIcon name="chain" size={22} />
            </IconButton>
          )}
        </>
      }
    />
  )
}
