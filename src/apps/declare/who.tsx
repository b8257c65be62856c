import { KnownFace } from '#ui/people/known-face.tsx'
import { labelOf, type Person } from './claims.ts'

/** The face of a person on ZEZ. */
export const Who = ({ person, size = 48 }: { person: Person | null; size?: number }) => (
  <KnownFace address={person?.addr} name={person ? labelOf(person) : '?'} size={size} />
)
