// Rur Idezo: endless halls in which the network's posts and pictures hang. The same seed is always the same place.
import { useContext, useState } from 'react'
import { lazyWorld } from '#games/rooms/lazy-world.ts'
import { WhileLoading } from '#ui/frame/lazy-screen.ts'
import { useRead } from '#ui/use-read.ts'
import { Dusk } from './dusk.tsx'
import { type HallsHost, hallsSource } from './exhibits/source.ts'
import { cleanJanitorLines } from './janitor/lines.ts'
import type { HallsScreenProps } from './walk/halls-screen.tsx'

const HallsScreen = lazyWorld(() => import('./walk/halls-screen.tsx'))

const NO_LINES: readonly string[] = []

/** Everything that draws in 3D loads behind the dusk screen, while the catalog is being read. */
export default function Halls({ host = hallsSource, ...halls }: HallsScreenProps & { readonly host?: HallsHost }) {
  const works = useRead('works', () => host.catalog())
  const { data: lines = NO_LINES } = useRead('janitor', async () => cleanJanitorLines(await host.janitor?.()))
  const [stands, setStands] = useState(false)
  const opening = useContext(WhileLoading)
  return (
    <WhileLoading value={stands ? opening : <Dusk />}>
      <HallsScreen {...halls} host={host} works={works} lines={lines} stands={stands} onStands={setStands} />
    </WhileLoading>
  )
}
