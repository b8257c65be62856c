// The maze with made-up data. ?at=57 starts in that district, and ?cell=203,198 in that cell. With either of them,
// ?yaw=90 looks west. ?districts=300 makes a smaller maze, ?armed=shotgun gives the player all weapons and starts with
// the shotgun, ?words asks for last words after a death, ?avatars shows foes and other people as 3D figures, ?vr
// simulates a headset, and ?above shows the maze from above. With ?state=failed, the reader only answers with errors.
import { writeStored, writeStoredJson } from '#common/storage/storage.ts'
import { fullCarry, newCarry } from '#games/arms/carry.ts'
import { joinStagePeople } from '#games/people/people.testing.ts'
import { playHeadset } from '#games/world3d/play-headset.testing.ts'
import { districtOf } from '../../../network/services/reader/apps/land/survey.ts'
import { AppStage } from '../../../test/app-stage.tsx'
import MazeAtRest from './at-rest.tsx'
import { toWorld } from './layout/ground/grid.ts'
import { MAZE_LAYOUT } from './layout/rules/district.ts'
import Maze from './maze.tsx'
import { newRun } from './runs/run.ts'

const wanted = new URLSearchParams(location.search)
const MANY = Number(wanted.get('districts') ?? 2_401)
const page = (query: URLSearchParams) => {
  const from = Number(query.get('from'))
  const length = Math.max(0, Math.min(Number(query.get('count')), MANY - from))
  const districts = Array.from({ length }, (_, at) => districtOf({ hashAt: () => null }, from + at))
  return { surveyedUpTo: MANY, districts }
}

const yaw = (Number(wanted.get('yaw') ?? 0) * Math.PI) / 180
// Pretend that the place was saved in another layout. The player then starts at the beginning of the district.
if (wanted.has('at')) {
  writeStoredJson('maze.run', { ...newRun(), district: Number(wanted.get('at')), x: 1, yaw, layout: 'none' })
}
if (wanted.has('cell')) {
  const [x = 0, z = 0] = (wanted.get('cell') ?? '').split(',').map((cell) => toWorld(Number(cell)))
  writeStoredJson('maze.run', { ...newRun(), x, z, yaw, layout: MAZE_LAYOUT })
}
if (wanted.has('above')) writeStored('quenrix.maze.view', 'top')
const armed = wanted.get('armed')
if (armed) writeStoredJson('maze.carry', { ...fullCarry(newCarry()), current: armed })

const player = (number: number, name: string, furthest: number, kills: number, online = true) => ({
  addr: `1${name}`,
  number,
  name,
  furthest,
  best: furthest + 60,
  kills,
  online,
})
const PLAYERS = [player(12, 'Juno', 512, 148), player(77, 'Tomas', 341, 96, false), player(48, 'Mira', 61, 23)]
const HELD = 'a1'.repeat(32)
const TXIDS = Array.from(
  { length: 12 },
  (_, at) => `${(at * 7_919 + 17).toString(16).padStart(4, '0')}${HELD.slice(4)}`,
)
const SKULL = {
  addr: '1Mira',
  name: 'Mira',
  number: 48,
  t: 1,
  dx: 4,
  dz: -6,
  furthest: 61,
  kills: 23,
  shots: 212,
  seconds: 848,
  message: 'The beard was not alone',
}
const answers = {
  '/api/velmora/survey': page,
  '/api/assertions': { assertions: [] },
  '/api/maze/skulls': { skulls: [1, 7, 57].map((district) => ({ ...SKULL, addr: `1Mira${district}`, district })) },
  '/api/presence/maze': () => ({ people: [{ addr: '1TomasWalksHere', x: -2, z: -15, pfp: null }] }),
  ...Object.fromEntries(
    Array.from({ length: 24 }, (_, height) => [
      `/api/velmora/parcels/${height}`,
      { parcels: TXIDS.map((txid) => ({ txid, founder: `1Owner${height % 5}` })) },
    ]),
  ),
  '/api/velmora/messages': {
    messages: { [TXIDS[0] ?? '']: { text: 'I was here before the doors were hung. Mind the step.' } },
  },
  '/api/market': {
    listings: [{ txid: HELD, title: 'Two copper kettles', price: 1250, currency: 'USD', seller_addr: '1Owner1' }],
  },
  '/api/maze/board': { current: PLAYERS, best: PLAYERS, online: PLAYERS.filter(({ online }) => online) },
}
/** Only the app on a computer can sign runs, and so ask for last words. */
const onComputer = () => Object.assign(window.quenrix.wallet, { signMazeRun: async (run: object) => run })

export const VelmoraMaze = () => (
  <AppStage
    answers={answers}
    app={() => {
      if (wanted.has('words')) onComputer()
      if (wanted.has('vr')) playHeadset()
      return (
        <Maze
          onLeave={() => location.reload()}
          avatars={wanted.has('avatars')}
          together={wanted.has('avatars')}
          vr={wanted.has('vr')}
          join={joinStagePeople}
        />
      )
    }}
  />
)

export const MazeDream = () => (
  <AppStage answers={answers} app={() => <MazeAtRest onLeave={() => location.reload()} />} />
)
