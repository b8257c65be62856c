/*
 * Searches the source text for img tags and compares the files that hold an unrecognised src with
 * a fixed list. Nothing is rendered: OWN clears a src by how it begins, and KNOWN lists the files
 * where that is not enough.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { FOR_TESTS } from './layers.ts'

const SOURCE = join(import.meta.dirname, '../src')

/** The app's own files, and pictures that it draws from numbers and words. */
const OWN = /^(?:"\.\/|\{`\.\/|\{(?:flagDataUrl|landPictureUrl|medalPicture|pictureOf|runnerPicture)\()/

/** Plain pictures whose address does not say what they are. */
const KNOWN: Readonly<Record<string, string>> = {
  'ui/pictures/strangers-picture.tsx': 'looks at the picture first',
  'ui/empty.tsx': 'a file of the app',
  'desktop/home/things/coin-thing.tsx': 'a file of the app',
  'pieces/viewers/page-still.tsx': 'pixels',
  'apps/land/card/district-card.tsx': 'a file of the app',
  'apps/ravid/avatar/hero-badge.tsx': 'drawn by the app',
  'apps/ravid/avatar/maker.tsx': 'drawn by the app',
  'apps/library/adding/add-panel.tsx': "a file of the user's",
  'apps/ads/book-slot.tsx': "a file of the user's",
  'apps/assistant/drawing/drawing-card.tsx': 'the user asked for it',
  'apps/assistant/drawing/drawing-panel.tsx': 'the user asked for it',
}

test('pictures that a stranger may have made are shown by StrangersPicture, never by a plain img', () => {
  const files = readdirSync(SOURCE, { recursive: true, encoding: 'utf8' })
  // The capture stops at the first white space, so `src={flagDataUrl(code, 2)}` gives
  // `{flagDataUrl(code,`, which is enough for OWN. One unrecognised src puts the whole file on the
  // list.
  const plain = files
    .filter((file) => file.endsWith('.tsx') && !FOR_TESTS.test(file))
    .filter((file) =>
      [...readFileSync(join(SOURCE, file), 'utf8').matchAll(/<img\s[\s\S]*?\bsrc=(\S+)/g)].some(
        ([, src = '']) => !OWN.test(src),
      ),
    )
    .map((file) => file.replaceAll('\\', '/'))
  // Equality works both ways: a new file fails, and so does an entry of KNOWN whose file no longer
  // has such a tag.
  expect(plain.sort()).toEqual(Object.keys(KNOWN).sort())
})
