import { picUrl } from '#people/pictures/references.ts'
import { ringOf } from '#people/rings.ts'
import { Face } from './face.tsx'
import { useFaces } from './use-people.ts'
import { usePerson } from './use-person.ts'

interface KnownFaceProps {
  /** None for somebody who hides it: the letter stands in. */
  address: string | null | undefined
  name: string
  /** As in `Face`. */
  quiet?: boolean
  size?: number
}

/** The face that the network knows of an address. */
export function KnownFace({ address, name, quiet, size }: KnownFaceProps) {
  const face = useFaces()?.get(address ?? '')
  const person = usePerson(address)
  return (
    <Face
      pic={picUrl(face?.p)}
      ring={ringOf(face) ?? undefined}
      // The same letter wherever they are seen: on their own screens they may be called "You".
      name={person?.name ?? name}
      who={address}
      quiet={quiet}
      {...(size && { size })}
    />
  )
}
