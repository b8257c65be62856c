// The maze with a reader that answers by heart. ?at=57 begins in that district, ?cell=203,198 in that
// cell, ?yaw=90 looks west, ?state=failed reads nothing.
import { writeStoredJson } from '#common/storage.ts'
import { districtOf } from '../../../network/services/reader/apps/land/survey.ts'
import { AppStage } from '../../../test/app-stage.tsx'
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
// A place of another layout begins at its district.
if (wanted.has('at')) {
  writeStoredJson('maze.run', { ...newRun(), district: Number(wanted.get('at')), x: 1, yaw, layout: 'none' })
}
if (wanted.has('cell')) {
  const [x = 0, z = 0] = (wanted.get('cell') ?? '').split(',').map((cell) => toWorld(Number(cell)))
  writeStoredJson('maze.run', { ...newRun(), x, z, yaw, layout: MAZE_LAYOUT })
}

export const VelmoraMaze = () => (
  <AppStage answers={{ '/api/velmora/survey': page }} app={() => <Maze onLeave={() => location.reload()} />} />
)
