/*
 * Checks how many bytes a file will take and which shelf it goes to, from its size, type and the
 * form's choices. This import stays first because modules run in order, and add-form.ts comes
 * after it.
 */
import '../../../test/page-in-node.ts'
import { expect, test } from 'vitest'
import { type AddForm, bytesToPut, shelfFor } from './adding/add-form.ts'

/**
 * The file is a bare object with only a name, size and type, so code that reads its contents would
 * fail here.
 */
const form = (size: number, type: string, change: Partial<AddForm> = {}): AddForm => ({
  name: '',
  tags: '',
  isPrivate: false,
  shrink: true,
  ...change,
  file: { name: 'a', size, type } as File,
})

// The first picture shrinks to 1,048,576 bytes; the GIF and the smaller JPEG keep their size.
// Being private moves a picture to another shelf, but not a sound.
test.each<[AddForm, number, string]>([
  [form(3_000_000, 'image/png'), 1_048_576, 'pictures'],
  [form(3_000_000, 'image/png', { shrink: false, isPrivate: true }), 3_000_000, 'private'],
  [form(3_000_000, 'image/gif'), 3_000_000, 'pictures'],
  [form(900_000, 'image/jpeg'), 900_000, 'pictures'],
  [form(3_000_000, 'audio/mpeg', { isPrivate: true }), 3_000_000, 'audio'],
  [form(10, ''), 10, 'files'],
])('%o puts %i bytes on the shelf %s', (given, bytes, shelf) => {
  expect([bytesToPut(given), shelfFor(given).id]).toEqual([bytes, shelf])
})
