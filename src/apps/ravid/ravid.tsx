// The Ravid: a city to walk through, where the apps have houses.
import { useContext, useState } from 'react'
import { lazyWorld } from '#games/rooms/lazy-world.ts'
import { WhileLoading } from '#ui/frame/lazy-screen.ts'
import type { oasisApps } from './data/apps.ts'
import { createOasisReader, type OasisHost } from './data/reader.ts'
import type { CityProps } from './screen/city.tsx'
import { Dawn } from './screen/dawn.tsx'
import { useLayout } from './screen/use-layout.ts'

const City = lazyWorld(() => import('./screen/city.tsx'))

const reader = createOasisReader()

interface RavidProps extends CityProps {
  /** The apps that the desktop lists, and those that the user installed. */
  readonly apps: Parameters<typeof oasisApps>[0]
  readonly host?: OasisHost
}

/** Shows the dawn screen until the city is built. In the meantime, `useLayout` asks how busy the apps are. */
export default function Ravid({ apps, host = reader, ...city }: RavidProps) {
  const layout = useLayout(apps, host)
  const [stands, setStands] = useState(false)
  const opening = useContext(WhileLoading)
  return (
    <WhileLoading value={stands ? opening : <Dawn />}>
      <City {...city} host={host} layout={layout} stands={stands} onStands={setStands} />
    </WhileLoading>
  )
}
