/*
 * Checks the text functions behind the editor's buttons on short strings, looking at the resulting
 * text and, in one case, at the selection too.
 */
import { expect, test } from 'vitest'
import { completed, linked, marked, pagesFor, typedLink, wrapped } from './text-marks.ts'

/**
 * Selects the first place where `words` occur, or puts a bare caret at the end of the text if none
 * are given. `select('a cat', 'cat')` gives from 2 and to 5, and `wrapped` with two asterisks then
 * moves that to 4 and 7.
 */
const select = (text: string, words = '') => {
  const from = words ? text.indexOf(words) : text.length
  return { text, from, to: from + words.length }
}

test('puts marks around the selected words or lines', () => {
  expect(wrapped(select('a cat', 'cat'), '**')).toEqual({ text: 'a **cat**', from: 4, to: 7 })
  expect(wrapped(select('a '), '*').text).toBe('a *text*')
  expect(marked(select('one\ntwo\nthree', 'w'), '== ', ' ==').text).toBe('one\n== two ==\nthree')
})

test('links are offered while they are typed', () => {
  expect(typedLink(select('see [[La'))).toBe('la')
  expect(typedLink(select('see [[la]] and'))).toBeNull()
  expect(typedLink(select('no link'))).toBeNull()
  expect(pagesFor('solar s|x', ['ladder', 'solar-system'])).toEqual(['solar-system'])
  expect(completed(select('see [[la'), 'ladder').text).toBe('see [[ladder]]')
  expect(linked(select('the Solar System', 'Solar System'), 'solar-system').text).toBe('the [[Solar System]]')
  expect(linked(select('the sun', 'sun'), 'star').text).toBe('the [[star|sun]]')
})
