/*
 * Pins how `cleanText` turns unseen marks into single spaces, keeps two piled accents, and empties
 * anything but texts and numbers.
 */
import { expect, test } from 'vitest'
import { cleanText } from './clean-text.ts'

test.each([
  ['Tea\n\r\u202eeerf si sihT\u200b', 'Tea eerf si sihT'],
  ['Free\u00ad gift\u{e0041}\u3164\u3164\u2800here', 'Free gift here'],
  [`Pa${'\u0336\u0310'.repeat(30)}y`, 'Pa\u0336\u0310y'],
  ['Crème brûlée, 茶, चाय 🍵', 'Crème brûlée, 茶, चाय 🍵'],
  [['sly'], ''],
])('%o reads as %o', (text, clean) => expect(cleanText(text, 40)).toBe(clean))
