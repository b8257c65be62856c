// Names and weapons in the lines that tell of a fight.
import { type Weapon, weaponWord } from '../../arms/weapons.ts'
import { personLabel } from '../../rooms/people.ts'

interface Somebody {
  readonly id: string | null
  readonly name: string | null
  readonly number: number | null
}

/** "You" for the player's own id, otherwise what `personLabel` returns. */
export const nameFor = (me: string | null, { id, name, number }: Somebody): string =>
  id !== null && id === me ? 'You' : personLabel({ id, name, number })

/** "a pistol", "an axe", "an SMG", "their fists". */
export function weaponWithArticle(weapon: Pick<Weapon, 'id' | 'name'>): string {
  if (weapon.id === 'fists') return 'their fists'
  const word = weaponWord(weapon)
  // People read a word in capitals letter by letter, so the name of its first letter decides: "an SMG", because of
  // "ess".
  const isAn = /^[A-Z]+$/.test(word) ? /^[AEFHILMNORSX]/.test(word) : /^[aeiou]/.test(word)
  return `${isAn ? 'an' : 'a'} ${word}`
}

/** "the axe, the pistol and the SMG" */
function listed(words: readonly string[]): string {
  const [last = ''] = words.slice(-1)
  return words.length < 2 ? last : `${words.slice(0, -1).join(', ')} and ${last}`
}

/** "The axe and the pistol are yours" */
export function openedText(weapons: readonly Pick<Weapon, 'name'>[]): string {
  const all = listed(weapons.map((weapon) => `the ${weaponWord(weapon)}`))
  return `${all.charAt(0).toUpperCase()}${all.slice(1)} ${weapons.length === 1 ? 'is' : 'are'} yours`
}
