// The halls with made-up works and people. ?state=slow|failed|empty changes how the catalog loads, ?vr simulates a
// headset, and ?alone leaves out the other people.
import { pause } from '#common/clock.ts'
import { joinStagePeople } from '#games/people/people.testing.ts'
import { playHeadset } from '#games/world3d/play-headset.testing.ts'
import { AppFrame } from '#ui/frame/app-frame.tsx'
import { fakeFacade } from '../../../test/fake-facade.ts'
import type { HallsHost } from './exhibits/source.ts'
import Halls from './halls.tsx'
import { SAMPLE_WORKS } from './scene/halls-scene.stage.tsx'

// The address is read when the module loads, so a changed query needs a reload to take effect.
fakeFacade()
const asked = new URLSearchParams(location.search)
const state = asked.get('state')
const vr = asked.has('vr')
if (vr) playHeadset()

const host: HallsHost = {
  async catalog() {
    // After a minute the works still arrive, so this state shows the wait and then the halls.
    if (state === 'slow') await pause(60_000)
    if (state === 'failed') throw new Error('The network answered 503.')
    // The caller gets a copy of the list, so sorting or emptying it leaves the samples alone.
    return state === 'empty' ? [] : [...SAMPLE_WORKS]
  },
  picture: async (address) => address,
  open() {},
  vrPage: 'https://wallet.invalid/halls.html',
  report: async () => ({ ok: true }),
  // Both lines keep to the 3 to 140 characters that cleanJanitorLines lets through; a longer one
  // would never be said.
  janitor: async () => [
    'Mind the wet floor. I can only be in one place, and the floor is in all of them.',
    'Good evening.',
  ],
}

export const RurIdezo = () => (
  <main style={{ display: 'flex', height: '100dvh' }}>
    <AppFrame>
      <Halls host={host} vr={vr} together={!asked.has('alone')} join={joinStagePeople} toOasis={() => {}} />
    </AppFrame>
  </main>
)
