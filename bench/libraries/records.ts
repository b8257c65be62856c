// Reading what 10,000 record outputs say, with their authors, compared with the BSV library merely splitting the same
// scripts.
import { LockingScript } from '@bsv/sdk'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { insideOfScripts } from '#chain/scripts/records/read.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { toHex } from '#common/bytes.ts'

const RECORDS = 10_000
const AUTHORS = 500

const authors = Array.from({ length: AUTHORS }, (_, i) =>
  toHex(
    publicKeyOf(
      new Uint8Array(32)
        .fill(1)
        .fill(i >> 8, 30)
        .fill(i, 31),
    ),
  ),
)
const scripts = Array.from({ length: RECORDS }, (_, i) =>
  recordScript('morvik-post', {
    p: 'morvik-post',
    b: `Post ${i}: ${'what people write to each other '.repeat(i % 5)}`,
    t: 1_700_000_000 + i,
    pub: authors[i % AUTHORS],
    sig: '30'.repeat(70),
  }),
)

const ours = async () => insideOfScripts(scripts).records.length

const theirs = async () => scripts.filter((script) => LockingScript.fromHex(script).chunks.length === 2).length

/** Both must find all of them. */
export const reading10000Records = { name: 'reading 10,000 record outputs', atLeast: 1, ours, theirs }
