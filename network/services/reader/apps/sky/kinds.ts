// The encyclopedia as a tree of kinds, made from the links between its pages.
import { writeTogether } from '../../../../neighbours.ts'
import type { World } from '../../../../world.ts'
import { HOUSE_KEY } from '../../house.ts'
import { genuineRecords } from '../../records/index.ts'

/** Rows of "kind|greater kind|things", so that nobody looks at an empty sky. */
const FIRST = `
animal|being|heron,red fox,blue whale,barn owl,honeybee,octopus,snow hare,otter,swift,wolf,salmon,lynx
plant|being|cedar,fern,lime tree,moss,thistle,water lily,bamboo,rye,juniper,hazel,olive
city|place|lisbon,kyoto,reykjavik,petra,samarkand,bergen,cusco,venice,hobart
water|place|danube,baltic sea,lake baikal,nile,mekong,red sea,amazon
mountain|place|etna,fuji,elbrus,denali,ararat,snowdon
work of art|work|the great wave,night watch,water lilies,the scream,starry night
story|work|odyssey,gilgamesh,snow queen,kalevala,beowulf
music|work|fugue,fado,raga,blues,lullaby,tango
machine|thing|loom,steam engine,clock,printing press,telescope,bicycle,lathe
tool|thing|hammer,compass,needle,abacus,sextant,plumb line
food|thing|sourdough,miso,honey,saffron,tea,chocolate
idea|thought|zero,infinity,justice,gravity,entropy,proof,money,trust
game|thought|chess,mancala,backgammon,hopscotch,senet`

const TIES: readonly (readonly [subject: string, predicate: string, object: string])[] = [
  ['honey', 'comes-from', 'honeybee'],
  ['needle', 'part-of', 'compass'],
  ['water lilies', 'related-to', 'water lily'],
  ['the great wave', 'related-to', 'fuji'],
  ['blue whale', 'related-to', 'odyssey'],
  ['rye', 'part-of', 'sourdough'],
  ['abacus', 'related-to', 'zero'],
  ['otter', 'located-in', 'danube'],
  ['salmon', 'located-in', 'baltic sea'],
  ['loom', 'related-to', 'kyoto'],
]

const slug = (name: string) => name.replaceAll(' ', '-')

/** Writes the first kinds, each in a transaction of its own. */
async function writeFirst(world: World): Promise<void> {
  const write = (edges: readonly (readonly [string, string, string])[]) =>
    writeTogether(
      world,
      edges.map(([subject, predicate, object]) => [
        HOUSE_KEY,
        { p: 'morvik-edge', subject: slug(subject), predicate, object: slug(object) },
      ]),
    )
  for (const row of FIRST.trim().split('\n')) {
    const [kind = '', greater = '', things = ''] = row.split('|')
    await write([
      [kind, 'subclass-of', greater],
      ...things.split(',').map((thing) => [thing, 'instance-of', kind] as const),
    ])
  }
  await write(TIES)
}

const first = new WeakMap<World, Promise<void>>()

/** Writes the first kinds for the first visitor, unless people have already written some. */
export function ensureKinds(world: World): Promise<void> {
  const begun = first.get(world) ?? (edgesOf(world).some(isSorting) ? Promise.resolve() : writeFirst(world))
  first.set(world, begun)
  return begun
}

interface Edge {
  readonly subject: string
  readonly predicate: string
  readonly object: string
  readonly txid: string
}

export const edgesOf = ({ main }: World): Edge[] =>
  genuineRecords(main, 'morvik-edge').map(({ txid, record: { subject, predicate, object } }) => ({
    txid,
    subject: String(subject),
    predicate: String(predicate),
    object: String(object),
  }))

/** Whether a link says what sort of thing something is. */
export const isSorting = ({ predicate }: Edge): boolean => predicate === 'subclass-of' || predicate === 'instance-of'

/** "snow-hare" → "Snow hare". */
export const titleOf = (subject: string): string =>
  subject.replace(/[-_]/g, ' ').replace(/^./u, (letter) => letter.toUpperCase())
