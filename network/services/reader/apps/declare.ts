// ZEZ: who claims to be the best at what, and what the holders of numbers say about that. All of it is read off the
// chain.

import { publicKeyOf } from '#chain/keys/curve.ts'
import { toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { listIn, pick } from '#common/json.ts'
import { slugOf } from '#common/texts/short-text.ts'
import { Refused } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { HOUSE_KEY } from '../house.ts'
import { findPerson, people } from '../people/directory.ts'
import { secretOf } from '../records/anonymous.ts'
import { type GenuineRecord, genuineRecords } from '../records/index.ts'
import type { AppService } from './apps.ts'

interface Desk {
  /** Challenges whose time is up already, by txid. */
  readonly closed: Set<string>
}

/**
 * Somebody with or without an account. `addr` is missing when a challenge names a person who
 * cannot be found, and `named` is then what the challenge called them.
 */
interface Person {
  name?: string | null
  number?: number | null
  addr?: string
  named?: string
}

/** A word for or against a person, from a claim or a challenge. */
interface Say {
  at: number
  who: Person
  weight: 1 | -1
}

/**
 * Marks what the house signed for somebody who wants to stay anonymous.
 */
const HOUSE_PUB = toHex(publicKeyOf(HOUSE_KEY))
/**
 * The address identifies a person if there is one. Otherwise the number does, then the name, so
 * people known only by name can still be told apart.
 */
const keyOf = ({ addr, number, name }: Person): string => addr ?? String(number ?? name)
const timeOf = ({ record }: GenuineRecord): number => Number(record.t)

/** All claims as the records have them at this moment. */
function readAll(world: World, { closed }: Desk) {
  const known = people(world)
  const personOf = (addr: string): Person => {
    const { name = null, number = null } = known.get(addr) ?? {}
    return { name, number, addr }
  }
  const posts = genuineRecords(world.main, 'morvik-post')
  // The flag alone is not enough: the record must also carry the house's key, or its author counts
  // as the signer.
  const isAnonymous = ({ record }: GenuineRecord) => record.anon === 1 && record.pub === HOUSE_PUB
  // Only holders of a number have a say, so this decides whether a signed word counts at all.
  const holdsNumber = (author: string) => (world.numbers.get(author)?.length ?? 0) > 0

  /** Keeps the first word of each holder of a number, whether they signed it or wrote it anonymously. */
  function firstOfEach<Entry extends GenuineRecord>(entries: readonly Entry[], on: string): Entry[] {
    // Each holder has one secret per subject. An anonymous record carries it and for a signed one
    // it is worked out, so a signed and an anonymous word of one person meet here and the second
    // is dropped.
    const heard = new Set<unknown>()
    return entries.filter((entry) => {
      if (!isAnonymous(entry) && !holdsNumber(entry.author)) return false
      const secret = isAnonymous(entry) ? entry.record.secret : secretOf(entry.author, on)
      // `add` returns the set, which is truthy, so one expression both tests and remembers the
      // secret.
      return !heard.has(secret) && heard.add(secret)
    })
  }

  const reasonOf = (entry: GenuineRecord) => ({
    txid: entry.txid,
    anon: isAnonymous(entry),
    who: isAnonymous(entry) ? null : personOf(entry.author),
    body: entry.record.b,
    proofs: listIn(pick(entry.record, 'declare', 'proofs')),
  })
  const reasonsOn = (on: string) => posts.filter(({ record }) => pick(record, 'declare', 'on') === on)

  // Challengers may put themselves forward, a person by number, or just a name. A number that
  // leads to nobody falls back to the name.
  function contenderOf({ record, author }: GenuineRecord): Person {
    const put = pick(record, 'declare', 'contender')
    if (pick(put, 'self') === 1) return personOf(author)
    const named = String(pick(put, 'name'))
    const number = pick(put, 'number')
    const person = typeof number === 'number' ? findPerson(world, String(number)) : null
    return person ? { ...personOf(person.addr), named } : { name: named, named }
  }

  // Side 0 stands for the claimant and side 1 for the contender, in votes, counts and reasons
  // alike.
  function challengeOf(entry: GenuineRecord, claimant: Person) {
    const { txid, record, author } = entry
    const closes = Number(pick(record, 'poll', 'closes'))
    // Late votes are removed first, so that what counts is each person's first word among those in
    // time.
    const votes = firstOfEach(
      genuineRecords(world.main, 'morvik-vote').filter((vote) => vote.record.poll === txid && timeOf(vote) < closes),
      txid,
    )
    const sides = [0, 1].map((side) => votes.filter((vote) => vote.record.choice === side))
    const counts = sides.map((side) => side.length)
    // The contender needs more votes than the claimant: 3 to 3 leaves the title where it is.
    const [kept = 0, won = 0] = counts
    // Over when its time is up, or earlier if the desk lists it as closed. Until then there is no
    // winner.
    const isOver = closed.has(txid) || closes <= unixNow()
    const contender = contenderOf(entry)
    const reasons = reasonsOn(txid)
    return {
      txid,
      challenger: personOf(author),
      contender,
      status: isOver ? 'closed' : 'open',
      winner: isOver ? (won > kept ? 'contender' : 'claimant') : null,
      closes,
      voters: votes.length,
      counts,
      reasons: [0, 1].map((side) => reasons.filter((r) => pick(r.record, 'declare', 'side') === side).map(reasonOf)),
      says: sides.flatMap((side, of) =>
        side.map((vote): Say => ({ at: timeOf(vote), who: of === 0 ? claimant : contender, weight: 1 })),
      ),
    }
  }

  return genuineRecords(world.main, 'morvik-assert')
    .filter(({ record }) => record.type === 'declare')
    .map((entry) => {
      const { txid, author, record } = entry
      const claimant = personOf(author)
      const title = String(pick(record, 'payload', 'title')).trim()
      // Backing and crushing share one list of first words, so somebody who backs a claim and
      // crushes it later counts as a backer only.
      const words = firstOfEach(reasonsOn(txid), txid)
      const [backing = [], crushing = []] = ['back', 'crush'].map((kind) =>
        words.filter((word) => pick(word.record, 'declare', 'kind') === kind),
      )
      const challenges = posts
        .filter((post) => pick(post.record, 'declare', 'claim') === txid)
        .map((post) => challengeOf(post, claimant))
      // Both kinds concern the claimant: backing adds one to their support and crushing takes one
      // away. Votes in a challenge only add, for the side they chose.
      const say = (weight: Say['weight']) => (word: GenuineRecord) => ({ at: timeOf(word), who: claimant, weight })
      return {
        txid,
        slug: slugOf(title),
        title,
        claimant,
        about: pick(record, 'payload', 'about') ?? '',
        proofs: listIn(pick(record, 'payload', 'proofs')),
        backs: backing.length,
        crushes: crushing.length,
        challenges,
        backing: backing.map(reasonOf),
        crushing: crushing.map(reasonOf),
        says: [...backing.map(say(1)), ...crushing.map(say(-1)), ...challenges.flatMap(({ says }) => says)],
      }
    })
}

type Claim = ReturnType<typeof readAll>[number]

/** How the support of each person grew: `s` in votes, `v` in percent of all. */
function trendOf(claims: readonly Claim[]) {
  // Words from several claims are merged by time, since the trend adds them up one after another.
  const says = claims.flatMap((claim) => claim.says).sort((a, b) => a.at - b.at)
  // The map keeps each person once, at the place of their first word. That order also decides the
  // columns of `s` and `v`.
  const people = [...new Map(says.map(({ who }) => [keyOf(who), { who, key: keyOf(who) }])).values()]
  const support = new Map(people.map(({ key }) => [key, 0]))
  const points = says.map(({ at, who, weight }) => {
    support.set(keyOf(who), (support.get(keyOf(who)) ?? 0) + weight)
    const s = [...support.values()]
    // Support below zero counts as none. With 3, 1 and -2 the total is 4, and the shares are 75,
    // 25 and 0 percent.
    const all = s.reduce((sum, value) => sum + Math.max(0, value), 0)
    return { t: at, s, v: s.map((value) => (all > 0 ? Math.round((Math.max(0, value) / all) * 100) : 0)) }
  })
  return { points, people }
}

function leaderboardOf(claims: readonly Claim[]) {
  const last = trendOf(claims)
  // Takes the person's column from the last point of the trend. Somebody without any words has 0.
  const supportOf = (who: Person) => last.points.at(-1)?.s[last.people.findIndex(({ key }) => key === keyOf(who))] ?? 0
  const of = (who: Person) => claims.filter(({ claimant }) => keyOf(claimant) === keyOf(who))
  // Only claimants are ranked, each once however many claims they made. Contenders without a claim
  // of their own do not appear.
  const unique = [...new Map(claims.map(({ claimant }) => [keyOf(claimant), claimant])).values()]
  // Sorting is stable, so people with equal support stay in the order of their claims.
  return unique
    .sort((a, b) => supportOf(b) - supportOf(a))
    .map((who, at) => {
      // Challenges to this person's claims, so a win here is a title defended. Open ones have no
      // winner and count on neither side.
      const challenges = of(who).flatMap((claim) => claim.challenges)
      return {
        rank: at + 1,
        who,
        wins: challenges.filter(({ winner }) => winner === 'claimant').length,
        losses: challenges.filter(({ winner }) => winner === 'contender').length,
        backs: of(who).reduce((sum, { backs }) => sum + backs, 0),
        crushes: of(who).reduce((sum, { crushes }) => sum + crushes, 0),
        open: challenges.filter(({ status }) => status === 'open').length,
      }
    })
}

function titleOf(slug: string, claims: readonly Claim[]) {
  const challenges = claims.flatMap((claim) => claim.challenges)
  const { points, people } = trendOf(claims)
  const [first] = leaderboardOf(claims)
  // Gives -1 if the leader has had no words yet, and the spark line is then empty.
  const leads = people.findIndex(({ key }) => first && key === keyOf(first.who))
  return {
    slug,
    title: claims[0]?.title ?? slug,
    spark: leads < 0 ? [] : points.map(({ v }) => v[leads] ?? 0),
    leader: first?.who ?? null,
    claims: claims.length,
    challenges: challenges.length,
    open: challenges.filter(({ status }) => status === 'open').length,
  }
}

/**
 * `says` only feeds the trend, so it is left out of the answer, for the claim and for each of its
 * challenges.
 */
const shown = ({ says: _, challenges, ...claim }: Claim) => ({
  ...claim,
  challenges: challenges.map(({ says: __, ...challenge }) => challenge),
})

export const declare: AppService<Desk> = {
  desk: () => ({ closed: new Set() }),
  routes: (world, desk) => ({
    'GET /api/declare/titles': ({ query }) => {
      const asked = (query.get('q') ?? '').toLowerCase()
      const found = readAll(world, desk).filter(({ title }) => title.toLowerCase().includes(asked))
      // Titles with the same slug are one title, listed in the order of their first matching
      // claim.
      const slugs = [...new Set(found.map(({ slug }) => slug))]
      return {
        titles: slugs.map((slug) =>
          titleOf(
            slug,
            found.filter((claim) => claim.slug === slug),
          ),
        ),
      }
    },
    'GET /api/declare/title/:slug': ({ part }) => {
      // Trend and ranking are worked out from the claims to this title alone, so support for
      // another title has no effect here.
      const claims = readAll(world, desk).filter(({ slug }) => slug === part('slug'))
      if (claims.length === 0) throw new Refused(404, { error: 'Nobody has claimed that.' })
      const { title } = titleOf(part('slug'), claims)
      return { title, trend: trendOf(claims), leaderboard: leaderboardOf(claims), claims: claims.map(shown) }
    },
    'GET /api/declare/claim/:txid': ({ part }) => {
      const claim = readAll(world, desk).find(({ txid }) => txid === part('txid'))
      if (!claim) throw new Refused(404, { error: 'There is no such claim.' })
      return shown(claim)
    },
    'GET /api/declare/me/:address': ({ part }) => ({ number: people(world).get(part('address'))?.number ?? null }),
  }),
}
