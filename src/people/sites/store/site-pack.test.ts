/*
 * Forges a zip archive whose directory lists one stored file 50 times, and checks that filesOf
 * refuses it.
 */
import { expect, test } from 'vitest'
import { randomBytes } from '#common/random.ts'
import { filesOf, zipOf } from './site-pack.ts'

test('an archive with many files in the same place is not read: the app would stand still for minutes', async () => {
  const TIMES = 50
  const archive = Buffer.from(await zipOf(new Map([['tea.txt', randomBytes(1_000)]])))
  // Without an archive comment, the end record is the last 22 bytes. Its offsets 8, 12 and 16 hold
  // the directory's count, size and start.
  const end = archive.length - 22
  const row = archive.subarray(archive.readUInt32LE(end + 16), end)
  archive.writeUInt16LE(TIMES, end + 8)
  archive.writeUInt32LE(TIMES * row.length, end + 12)
  // Random bytes don't shrink, so 50 rows claim about 50,000 bytes of an archive that has less
  // than 4,000.
  const parts = [archive.subarray(0, end), ...Array(TIMES - 1).fill(row), archive.subarray(end)]
  await expect(filesOf([new File(parts, 'tea.zip')])).rejects.toThrow('too large')
})
