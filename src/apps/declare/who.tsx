import { picUrl } from '#people/pictures/references.ts'
import { ringOf } from '#people/rings.ts'
import { Face } from '#ui/people/face.tsx'
import { useFaces } from '#ui/people/use-people.ts'
import { labelOf, type Person } from './claims.ts'

/** The face of somebody whom ZEZ names. */
export function Who({ person, size = 48 }: { person: Person | null; size?: number }) {
  const face = useFaces()?.get(person?.addr ?? '')
  return (
    <Face pic={picUrl(face?.p)} ring={ringOf(face) ?? undefined} name={person ? labelOf(person) : '?'} size={size} />
  )
}
