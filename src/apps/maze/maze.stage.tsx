// The maze with a reader that answers by heart. ?at=57 begins in that district, ?yaw=90 looks west, ?state=failed reads nothing.
import { writeStoredJson } from '#common/storage.ts'
import { districtOf } from '../../../network/services/reader/apps/land/survey.ts'
import { AppStage } from '../../../test/app-stage.tsx'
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

if (wanted.has('at')) {
  // A place of another layout begins at its district.
  const yaw = (Number(wanted.get('yaw') ?? 0) * Math.PI) / 180
  writeStoredJson('maze.run', { ...newRun(), district: Number(wanted.get('at')), x: 1, yaw, layout: 'none' })
}

export const VelmoraMaze = () => (
  <AppStage answers={{ '/api/velmora/survey': page }} app={() => <Maze onLeave={() => location.reload()} />} />
)
