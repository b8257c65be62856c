/*
 * Checks the levels and the whole map against records whose content is known. Each test makes its
 * own world and waits for the first kinds to be written before it adds or reads anything, so the
 * tests share no world. What was written is then looked up by path, and labels, trails and links
 * are compared.
 */
import { expect, test } from 'vitest'
import { neighbourKey, writeRecord } from '../../../../neighbours.ts'
import { newWorld } from '../../../../world.ts'
import { ensureKinds } from './kinds.ts'
import { levelAt } from './levels.ts'
import { wholeMap } from './whole.ts'

test('every record is a star on the levels that lead to it, and is in the whole map once', async () => {
  const world = newWorld()
  await ensureKinds(world)
  const txid = await writeRecord(world, neighbourKey('Ada'), { p: 'morvik-post', b: 'Low tide', t: 1_700_000_000 })
  expect(levelAt(world, 'posts/2023-11')?.nodes).toMatchObject([{ id: txid, label: 'Low tide', kind: 'item' }])
  expect(levelAt(world, 'posts/2023-11')?.trail.map(({ at }) => at)).toEqual(['', 'quenrix', 'posts'])
  expect(levelAt(world, 'posts')?.nodes).toMatchObject([{ at: 'posts/2023-11', label: 'November 2023', n: 1 }])
  const whole = wholeMap(world)
  expect(whole.tx.filter((tx) => tx === txid)).toHaveLength(1)
  expect(whole.parent.every((parent, i) => i === 0 || parent < i)).toBe(true)
})

test('the level of a kind shows its own things, and what they are linked to elsewhere', async () => {
  const world = newWorld()
  await ensureKinds(world)
  const nodes = levelAt(world, 'dravo/animal')?.nodes ?? []
  const bee = nodes.findIndex(({ id }) => id === 'honeybee')
  // The link runs from honey to honeybee, so `how` is "from" when seen from the animals. `via` is
  // the index of the bee among the nodes, and `dom` is Food, the kind that honey belongs to.
  expect(nodes.find(({ id }) => id === 'honey')).toMatchObject({
    rel: 'comes from',
    how: 'from',
    via: bee,
    dom: 'Food',
  })
  expect(levelAt(world, 'ties/honey')?.nodes[0]).toMatchObject({ id: 'honey', center: true })
  expect(levelAt(world, 'nowhere')).toBeUndefined()
})

test('the lobby of an app shows what was written in it, and has other doors than the next one', async () => {
  const world = newWorld()
  await ensureKinds(world)
  await writeRecord(world, neighbourKey('Ada'), { p: 'morvik-post', app: 'vote', b: 'A lamp for the quay?' })
  const lobby = (app: string) => levelAt(world, `lobby/${app}`)?.nodes.map(({ label }) => label) ?? []
  // The doors come first among the nodes and what was written in the app after them, so the new
  // post is last.
  expect(lobby('vote').at(-1)).toBe('A lamp for the quay?')
  expect(lobby('mail')).not.toContain('A lamp for the quay?')
  expect(new Set(['vote', 'mail', 'maze', 'wallet'].map((app) => String(lobby(app).slice(0, 4)))).size).toBe(4)
})
