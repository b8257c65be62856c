// A cellar in which people meet, fight and find a prize. Without `as`, the other people are made up. To let two windows
// meet, run `npm start`, then open the cellar with &as=ann in one window and with &as=bob in the other. &room= chooses
// another room, and &reader= the reader of another network.
import { setHosts } from '#common/hosts.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { person } from '../../../test/person.ts'
import { joinStagePeople } from '../people/people.testing.ts'
import { CELLAR, furnishCellar } from '../rooms/cellar.testing.ts'
import { WorldScreen } from '../rooms/world-screen.tsx'

const asked = new URLSearchParams(location.search)
const name = asked.get('as')
if (name) {
  const { pub, address, identityAddress, signRecord } = person(name)
  setHosts({ reader: asked.get('reader') ?? 'http://127.0.0.1:4701/reader' })
  fakeFacade({ wallet: { signer: { pub, address, via: 'quenrix' }, identityAddress, signRecord } })
} else fakeFacade()

const start = { x: Number(asked.get('x') ?? 0), z: Number(asked.get('z') ?? 2), yaw: Number(asked.get('yaw') ?? 0) }

export const Meeting = () => (
  <WorldScreen
    room={asked.get('room') ?? 'oasis'}
    {...(!name && { join: joinStagePeople })}
    hunts
    title="The cellar"
    line="People meet here"
    build={(kit) => {
      furnishCellar(kit.view.scene)
      return { frame: kit.walk({ start, speed: 3.4, ...CELLAR }).step }
    }}
  />
)
