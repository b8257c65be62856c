// The people in a world room: what each of them reports, and what the others get to see.
import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import {
  anything,
  as,
  count,
  line,
  listOf,
  MISFIT,
  number,
  or,
  orNull,
  type Read,
  record,
  type Shape,
  text,
} from '#common/shape.ts'
import { shortAddress } from '#common/texts/short-text.ts'
import { calledNow } from '#people/called-at.ts'
import { PersonName } from '#people/person-name.ts'
import type { AvatarLook } from '../looks/avatar-look.ts'

const POSE_LENGTH = 40

/** What a player reports: their place in the room's units, where they face, and what their body and hands do. */
export interface WorldPose {
  x: number
  y: number
  z: number
  yaw: number
  /** "stand", "walk", "run", "jump", "crouch" or "sit", or one of these with a gesture (see `emoteAnim`). */
  anim: string
  /** Whether their hands are raised to fight. */
  fight?: boolean
  /** The weapon's id; "" for none. */
  weapon?: string
}

export const personName: Shape<string | null> = orNull(PersonName)
/** A coordinate that no world reaches. */
const NOWHERE = 1_000_000
/**
 * A coordinate or an angle. Anything that is not a number, or is too large, becomes 0, because it would break the whole
 * scene.
 */
export const coordinate: Shape<number> = or(
  as(number, (value) => (Math.abs(value) < NOWHERE ? value : MISFIT)),
  0,
)

const Person = record({
  id: text,
  x: coordinate,
  y: coordinate,
  z: coordinate,
  yaw: coordinate,
  /** "down" if the person was knocked out, otherwise what they report. */
  anim: or(line(POSE_LENGTH), 'stand'),
  name: personName,
  /** The person's number in the network. */
  number: orNull(number),
  /** A reference to the picture of the person's face. */
  pfp: orNull(text),
  fight: as(anything, (flag) => flag === 1),
  hp: or(number, 100),
  weapon: or(text, ''),
  /** Rank, 0 to 59. */
  level: orNull(count),
})
const COLUMNS = ['id', 'x', 'y', 'z', 'yaw', 'anim', 'name', 'number', 'pfp', 'fight', 'hp', 'weapon', 'level']

/** Another person in the room. */
export interface WorldPerson extends Readonly<Read<typeof Person>> {
  /** Null for somebody who has made no avatar, and is shown as a pixel hero. */
  readonly look: AvatarLook | null
}

/**
 * The people of a room. Each one is sent as a plain list of values to save space, because the room sends them several
 * times a second.
 */
export const PersonRows = listOf((value) =>
  Array.isArray(value) ? Person(Object.fromEntries(COLUMNS.map((name, at) => [name, value[at]]))) : MISFIT,
)

/** Returns the `anim` to send. During a gesture, "stand" becomes "emote", and "walk" becomes "emotewalk". */
export function emoteAnim(anim: string, emoting: boolean): string {
  if (!emoting || anim === 'down' || !/^[a-z]{1,7}$/.test(anim)) return anim
  return anim === 'stand' ? 'emote' : `emote${anim}`
}

interface Called {
  /** The address of somebody who is signed in, or a random text for a visitor. */
  readonly id?: string | null
  readonly name?: string | null
  readonly number?: number | null
}

/** "Ann #12", "Ann", "#12", "1Kx9pQ…7fRa" or "a visitor". */
export function personLabel({ id, name, number: its }: Called): string {
  const numbered = typeof its === 'number' ? [`#${its}`] : []
  const known = [...(name ? [name] : []), ...numbered].join(' ')
  return known || (looksLikeAddress(id) ? shortAddress(id) : 'a visitor')
}

/**
 * Returns the name that the room sent. Somebody with neither a name nor a number is looked up in the app's own lists,
 * because the room doesn't know handles such as "$bob".
 */
export const nameOrHandle = (id: string | null, name: string | null, number: number | null): string | null =>
  name || number !== null || id === null ? name : calledNow(id)

export const withHandle = <Person extends { id: string; name: string | null; number: number | null }>(
  person: Person,
): Person => ({ ...person, name: nameOrHandle(person.id, person.name, person.number) })
