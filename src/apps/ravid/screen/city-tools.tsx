/*
 * Draws the city's extra keys, which hold no state: the caller passes in whether the view from
 * above and the map are on, and changes that in the callbacks. The key for VR needs nothing from
 * the caller and opens a page outside the app.
 */
import { hosts } from '#common/hosts.ts'
import { WorldKey } from '#games/rooms/frame/world-key.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import styles from './city.module.css'

interface CityToolsProps {
  readonly isAbove: boolean
  readonly hasMap: boolean
  readonly onAbove: () => void
  readonly onMap: () => void
}

export const CityTools = ({ isAbove, hasMap, onAbove, onMap }: CityToolsProps) => (
  <>
    <WorldKey sign={isAbove ? 'walk' : 'rise'} pressed={isAbove} title="The skyline, from above (R)" onClick={onAbove}>
      {isAbove ? 'Walk' : 'Rise'}
    </WorldKey>
    <WorldKey
      sign="map"
      pressed={hasMap}
      title="The whole city from above: click a place to go there (M)"
      onClick={onMap}
    >
      Map
    </WorldKey>
  </>
)

/**
 * The page's name is joined straight onto `productSite`, so that value has to end with a slash.
 */
export const OpenInVr = () => (
  <WorldKey
    rare
    className={styles.last}
    title="Open the Ravid in a browser, where a headset can walk it"
    onClick={() => openExternalUrl(`${hosts.productSite}ravid.html`)}
  >
    Open in VR
  </WorldKey>
)
