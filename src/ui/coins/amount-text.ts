// Amounts as they are typed into the coins' forms.
import { withPoint } from '#common/texts/money.ts'

/** What an amount field takes of an edit, a pasted amount included. */
export const keepAmount = (text: string): string => withPoint(text).replace(/[^\d.]/g, '')

/** Whether a text is an amount above nothing that a coin of so many places can carry. */
export function isAmount(text: string, places: number): boolean {
  const [, whole, fraction = ''] = /^(\d*)(?:\.(\d+))?$/.exec(text) ?? []
  return whole !== undefined && fraction.length <= places && Number(text) > 0
}
