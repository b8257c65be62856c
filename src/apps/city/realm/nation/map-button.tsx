import type { ReactNode } from 'react'
import { focusLandMap } from '#games/land/focus.ts'
import type { RealmView } from '#games/nations/realm.ts'
import { Button } from '#ui/controls/button.tsx'
import { CityIcon } from '../../icons/city-icon.tsx'
import { realmOnMap } from './realm-words.ts'

/** A button that shows a realm on the land map; nothing if the realm has no Seats. */
export function MapButton({ view, children }: { view: Pick<RealmView, 'nation' | 'realm'>; children: ReactNode }) {
  const district = realmOnMap(view)
  if (district === null) return null
  return (
    <Button icon={<CityIcon name="land" size={18} />} onClick={() => focusLandMap(district)}>
      {children}
    </Button>
  )
}
