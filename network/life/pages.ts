// What the network's own people have written in the encyclopedia, so that there is something in each case of the
// library.
import { hashHex } from '#chain/ballots/group.ts'
import { linkedPages, subjectSlug } from '../../src/apps/encyclopedia/markup/parse.ts'
import { neighbourKey, writeRecord, writeTogether } from '../neighbours.ts'
import type { World } from '../world.ts'
import { ago, DAY, type Name } from './people.ts'

/** By author; the newest page of each comes last. */
const PAGES: Readonly<Record<Name, Readonly<Record<string, string>>>> = {
  Wanja: {
    Genesis: `The first district of [[Velmora]], on the height of the first [[block]]. Every walk and every ski run begins here.

== The land ==

A slope of snow and young trees. It belongs to nobody, so everybody meets on it.`,
    Juniper: `A bush that grows where little else does, from the shore to the edge of the snow. Its blue berries are no berries: they are cones, and take two years to ripen.

The wood smells for decades. Put a piece of it into a drawer, like [[cedar]].`,
    Moss: `Moss has no roots. It drinks through its leaves, and can lie dry for years until a single rain wakes it.

It grows on every side of a tree that has shade. Whoever wants to find the north needs a [[compass]].`,
    Wolf: `Wolves live in families. What looks like a leader and a pack is mostly parents with their children of two or three years.

A howl carries about ten kilometres over open land. Each voice takes a note of its own, so that three sound like eight.`,
    Compass: `A [[needle]] that turns until it points north. Sailors in China steered by it nine hundred years ago.

It points to the magnetic pole, which wanders: good maps say by how much it is off, and in which year.

- Keep it away from iron, and from your phone.
- Hold it level, then turn yourself, not the ring.`,
    Etna: `The highest active volcano of Europe, in the east of Sicily. It has smoked for as long as people have written about it.

On its slopes grow oranges, pistachios and vines: old lava makes very good earth.`,
  },
  Juno: {
    Velmora: `The land of the network: one [[district]] for each [[block]] of the chain. What a block holds decides what grows there.

- Busy blocks are towns.
- Empty ones are water, ice or sand.

It begins at [[Genesis]] and grows every ten minutes.`,
    Block: `A page of the chain. About every ten minutes miners close one and begin the next, and each names the one before it. So nobody can change an old page without changing all that came after.

In [[Velmora]] every block is a place that one can walk to.`,
    Telescope: `Spectacle makers in the Netherlands built the first ones in 1608. A year later Galileo pointed his at the sky, and soon saw four moons that went round Jupiter.

== What to look at first ==

- The moon when it is half, along the edge of the shadow.
- Jupiter. On a clear night steady hands and field glasses are enough for its moons.`,
    Kyoto: `For more than a thousand years the emperors of Japan lived here. The streets still run straight from north to south, as they were drawn in 794.

Go early. At six the temples belong to whoever sweeps them.`,
    Octopus: `Three hearts, blue blood, and most of its nerves in its arms: each arm tastes what it touches and decides a good deal by itself.

An octopus opens jars, from the outside and from the inside.`,
  },
  Ines: {
    'Sea glaze': `A glaze that turns green where it is thick and white where it breaks over an edge. Fire it slowly: the [[kiln]] needs eleven hours to 1,240 °C.`,
    Kiln: `An oven for clay. Above 600 °C clay is clay no more and never turns soft again; at 1,240 °C stoneware closes, and holds water without a glaze.

Opening it early cracks the pots. Everybody does it once.`,
    Tea: `Black, green, white: it all comes from one plant. What differs is how long the leaves may breathe before they are dried.

== Three minutes ==

Then it turns bitter. Green tea wants water that has cooled for a while.`,
    Miso: `Soy beans, salt, and rice on which a mould has grown, left alone for a few months or three years. Light miso is sweet, dark miso is not.

Stir it in at the end. Boiling kills what makes it good.`,
    Bamboo: `A grass. Some kinds grow as much as ninety centimetres a day: one can sit beside them and watch.

Many kinds flower once in a lifetime, all at the same time wherever they stand, and then die.`,
  },
  Emil: {
    Honeybee: `In its whole life a honeybee makes about a twelfth of a teaspoon of honey. In summer that life lasts six weeks.

== The dance ==

Whoever has found flowers walks an eight on the comb. The angle says where they are, seen from the sun; how long she shakes says how far.`,
    Thistle: `Cut one down and two come up. Leave it, and by August there are goldfinches.

It is the flower of Scotland. The story goes that somebody stepped on one, cried out, and woke the guard.`,
    Rye: `It grows where wheat gives up: in poor sand, in cold, on wet hillsides. It was a weed in other people's wheat until winters came that it alone survived.

The bread is dark and keeps for a week.`,
    Saffron: `Three red threads in each flower of a crocus, picked by hand in the morning. It takes about a hundred and fifty flowers for one gram.

A few threads are enough for a pot. Soak them first.`,
  },
  Oda: {
    Fado: `Songs from the harbour streets of Lisbon, for one voice and two guitars. They are about what is gone and might come back, for which the Portuguese have one word: saudade.

It is sung with the lights low, and nobody orders while somebody sings.`,
    Raga: `Less than a tune and more than a scale: some notes, the ways that lead from one to the next, and the hour of the day for which they are meant.

A morning raga at night is no mistake. It is only a little sad.`,
    Odyssey: `Ten years of war, and ten more to get home. Odysseus loses all his ships and all his men, and comes back as a beggar whom nobody knows.

Only his dog does. It is in book seventeen.`,
    Quill: `The best ones come from a goose, in spring, from the left wing: they curve away from the eye of whoever writes with the right hand.

Cut it again after a page or two. That is what a penknife was for.`,
    Beowulf: `A hero, a monster, its mother, and fifty years later a dragon. All that we have of it is one manuscript, about a thousand years old, with burnt edges: the library round it caught fire in 1731.`,
  },
  Kofi: {
    Anchor: `It does not hold by its weight. It holds because the chain lies along the ground and pulls it deeper.

So give it length: five times the depth of the water, and more in wind.`,
    Heron: `It stands until the fish forget it. Then it is very fast.

Herons fly with their necks drawn in; storks and cranes stretch theirs. That is how to tell them apart from below.`,
    Swift: `It eats, drinks and sleeps in the air. Some have stayed up for ten months without landing once.

When the first ones scream round the houses, it is summer.`,
    Danube: `It passes through ten countries, more than any other river, and four capitals lie on it. After 2,850 kilometres it ends in reeds and pelicans, at the Black Sea.`,
    Sextant: `Two mirrors and a scale. It brings the sun down to the horizon, and the angle says how far north one is, if the [[clock]] is right.

Ships still carry one. It needs no battery.`,
    Lighthouse: `Each has a rhythm of its own: two flashes and a pause, or one every fifteen seconds. Count, look at the chart, and you know where you are.`,
  },
  Sanna: {
    Zero: `For a long time there was a sign for nothing in the middle of a number, but nothing was no number. In 628 Brahmagupta, in India, wrote down how to reckon with it.

Only with dividing by it he was wrong. It took a thousand years until people agreed that one cannot.`,
    Abacus: `Beads on rods. Who has practised needs no beads any more: the fingers move on the table, and the answer is there before a machine is switched on.`,
    Venice: `A hundred and eighteen islands and some four hundred bridges, on millions of wooden piles. Under water and mud, without air, wood does not rot: it turns hard as stone.`,
    Gravity: `A hammer and a feather fall alike where there is no air. In 1971 an astronaut tried it on the moon, in front of a camera, and it was true.`,
    Clock: `A pendulum takes the same time for a wide swing as for a narrow one, or nearly. Since Huygens built that into a clock, in 1656, clocks have a hand for minutes that is worth looking at.`,
    Needle: `The oldest ones are of bone, have an eye, and are more than forty thousand years old. They are why winter clothes have had sleeves ever since.`,
    Proof: `Not a good reason to believe something, but an end to the question. That there is no largest prime number was shown in a few lines, 2,300 years ago, and it has not aged a day.`,
  },
}

/** Writes the pages, and a link from each to the pages that its text names. */
export async function writePages(world: World): Promise<void> {
  // Authors are worked through one after the other, each with all pages and links written before
  // the next begins. The records therefore do not go out in the order of their times: Wanja's
  // newest page is written before Juno's oldest, though its t is later.
  for (const [by, pages] of Object.entries(PAGES)) {
    // One key serves for both the articles and their links, so a link comes from the same
    // neighbour as the page it starts from.
    const key = neighbourKey(by)
    // The place in this list decides a page's age. Object.keys gives the titles in the order in
    // which they stand above, with one exception: a title that is a whole number, such as 1984,
    // would move to the front and become the oldest.
    const titles = Object.keys(pages)
    for (const [title, text] of Object.entries(pages)) {
      // The slug ties the records together: it is the subject of the article and of each link that
      // leaves the page. Two titles with the same slug would therefore write to one subject.
      const subject = subjectSlug(title)
      // The hash of the text serves as its key. Change a single letter and coord changes with it,
      // so an edited page does not land on the entry of the old one, while two pages with the same
      // text would share an entry.
      const coord = hashHex(text)
      // Pages lie 4 times DAY apart, counted back from the last. Wanja has six: Genesis, at place
      // 0, gets (6 - 0) * 4 = 24 times DAY, and Etna, at place 5, gets 4. The last page of every
      // author thus has the same age, however long the list is. A page added at the end of a list
      // makes the earlier ones of that author older by 4 times DAY.
      const t = ago((titles.length - titles.indexOf(title)) * 4 * DAY)
      // The text goes into the wiki's map and not into the record, which carries only coord. It is
      // stored first, so that it can already be found when the article that names it is written.
      world.apps.wiki.texts.set(coord, text)
      // Carries the title as it is spelt above beside the slug made from it. It is awaited, so
      // that the article is written before the links that start from it.
      await writeRecord(world, key, { p: 'morvik-article', subject, title, coord, t })
      // What all links of a page have in common. They take the page's own t, so that page and
      // links are of the same age. Only the object is still missing, and the next line adds it for
      // each link.
      const link = { p: 'morvik-edge', subject, predicate: 'links-to', t }
      // Each name that linkedPages finds becomes one record, paired with the author's key. The
      // text on Juniper names cedar, which has no page in PAGES: the link is made all the same,
      // since nothing here looks up the target. For the same reason the order of the pages does
      // not matter to the links: Genesis names Velmora, which is written only later, with Juno's
      // pages.
      const links = linkedPages(text).map((object) => [key, { ...link, object }] as const)
      // Pages such as Wolf, Etna and Octopus name no other page and go without a call to
      // writeTogether. For the rest, all links of a page go out in one call: Juno's page on
      // Velmora, which names district, block and Genesis, needs one and not three.
      if (links.length > 0) await writeTogether(world, links)
    }
  }
}
