/*
 * Checks the way of a look from untrusted input to storage: completing it, dropping the
 * photograph, making one up from a name, reading one from pasted text, and saving it while
 * listeners are told. Expected looks are mostly written as differences from the plain look, so a
 * changed default moves both sides. The made-up looks are pinned to exact values, because they
 * must not change between devices or releases.
 */
import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { toBase64Url, utf8 } from '#common/bytes.ts'
import { hashUtf16 } from '#common/seeded.ts'
import { parseAvatarCode } from './avatar-code.ts'
import { cleanAvatarLook, normalizeAvatarLook } from './avatar-look.ts'
import { defaultAvatarLook } from './default-look.ts'
import { loadOwnLook, onOwnLookChange, saveOwnLook } from './own-look.ts'

/**
 * Null has no fields, so each field here has its fallback value.
 */
const PLAIN = normalizeAvatarLook(null)

// Each row is an input and how its result differs from the plain look. Upper-case and five-digit
// colours are refused, but a list with one colour is read as its text. 'toString' is refused
// because only a choice object's own keys count.
test.each([
  [{ skin: '#F1C4A1' }, {}],
  [{ skin: '#ffe4d' }, {}],
  [{ skin: ['#ffe4d2'] }, { skin: '#ffe4d2' }],
  [{ lips: '#C96A6A' }, {}],
  [{ body: 'F', face: 'Photo', hair: 'toString', v: 9, gun: 1 }, {}],
  [
    { body: 'f', hair: 'afro', blush: 'yes' },
    { body: 'f', hair: 'afro', blush: true },
  ],
  [{ faceV: -3 }, {}],
  [{ faceV: 2.9 }, { faceV: 2 }],
  [{ faceV: '7' }, { faceV: 7 }],
  [[], {}],
  ['m', {}],
])('the look %j is completed, without its bad values', (given, different) => {
  expect(normalizeAvatarLook(given)).toEqual({ ...PLAIN, ...different })
})

test('a photograph used as a face is neither stored nor sent', () => {
  const clean = cleanAvatarLook({ face: 'photo', faceV: 4 })
  // The 26 fields of a look, less `faceV`.
  expect(Object.keys(clean ?? {})).toHaveLength(25)
  expect(clean?.face).toBe('drawn')
  expect([cleanAvatarLook(null), cleanAvatarLook('f')]).toEqual([null, null])
})

test('the same name gives the same default look on every device', () => {
  expect(defaultAvatarLook('Guest')).toEqual({
    ...PLAIN,
    body: 'f',
    skin: '#4b2a18',
    mouth: 'neutral',
    blush: true,
    hair: 'ponytail',
    hairColor: '#c99a5b',
    hatColor: '#2a6ad0',
    top: 'stripe',
    topColor: '#7a1f2e',
    bottomColor: '#8e9196',
    shoes: 'boots',
    shoeColor: '#111114',
  })
  expect(defaultAvatarLook('  ANN ')).toEqual(defaultAvatarLook('ann'))
  expect(defaultAvatarLook('')).toEqual(defaultAvatarLook('Guest'))
  // Spaces are not an empty name, so 'Guest' doesn't replace them; they are trimmed afterwards.
  expect(defaultAvatarLook('   ')).not.toEqual(defaultAvatarLook('Guest'))
  const crowd = Array.from({ length: 300 }, (_, at) => defaultAvatarLook(`person ${at}`))
  // Women must have no beard, and men no blush.
  expect(crowd.some(({ body, beard, blush }) => (body === 'f' ? beard !== 'none' : blush))).toBe(false)
  // A different hash means that people's default looks have changed.
  expect(hashUtf16(JSON.stringify(crowd)).toString(16)).toBe('b731fd10')
})

test('the code of a look is found in a pasted sentence', () => {
  const code = (value: unknown) => `look: brevhold-avatar:${toBase64Url(utf8(JSON.stringify(value)))} !`
  expect(parseAvatarCode(code({ hair: 'bun', name: 'é' }))).toEqual(cleanAvatarLook({ hair: 'bun' }))
  // A list counts as an object without known fields. The nested lists make the code long enough:
  // `[]` alone would give three characters, and the pattern needs eight.
  expect(parseAvatarCode(code([[], []]))).toEqual(cleanAvatarLook({}))
  expect(parseAvatarCode(code(123456789))).toBeNull()
  // Seven characters, one too few for the pattern.
  expect(parseAvatarCode('brevhold-avatar:e30gICA')).toBeNull()
  expect(parseAvatarCode(undefined)).toBeNull()
})

test("all screens are told of the user's new look, even if one of them fails", () => {
  const heard = vi.fn()
  const complaint = vi.spyOn(console, 'error').mockReturnValue()
  // The broken listener comes first, so that its error would keep the second from being called if
  // it weren't caught.
  const stops = [
    onOwnLookChange(() => {
      throw new Error('broken screen')
    }),
    onOwnLookChange(heard),
  ]
  saveOwnLook({ hat: 'bow', face: 'photo' })
  expect(loadOwnLook()).toEqual(cleanAvatarLook({ hat: 'bow' }))
  saveOwnLook(null)
  expect(loadOwnLook()).toBeNull()
  expect(heard.mock.calls).toEqual([[cleanAvatarLook({ hat: 'bow' })], [null]])
  // One complaint for each of the two saves.
  expect(complaint).toHaveBeenCalledTimes(2)
  for (const stop of stops) stop()
})
