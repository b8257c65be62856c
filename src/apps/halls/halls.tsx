// Rur Idezo: endless halls with the network's posts and pictures on their walls. The same seed always builds the same
// halls.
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

/** Shows the dusk screen until the halls are built. The catalog loads in the meantime. */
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
