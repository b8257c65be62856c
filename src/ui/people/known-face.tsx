import { picUrl } from '#people/pictures/references.ts'
import { ringOf } from '#people/rings.ts'
import { Face } from './face.tsx'
import { useFaces } from './use-people.ts'
import { usePerson } from './use-person.ts'

interface KnownFaceProps {
  /** Without an address, the face is made from the name alone. */
  address: string | null | undefined
  name: string
  /** See `quiet` in `Face`. */
  quiet?: boolean
  size?: number
}

/** Shows the face that the network knows for an address. */
export function KnownFace({ address, name, quiet, size }: KnownFaceProps) {
  const face = useFaces()?.get(address ?? '')
  const person = usePerson(address)
  return (
    <Face
      pic={picUrl(face?.p)}
      ring={ringOf(face) ?? undefined}
      // The known name gives somebody the same letter everywhere, even where a screen calls them "You".
      name={person?.name ?? name}
      who={address}
      quiet={quiet}
      {...(size && { size })}
    />
  )
}
