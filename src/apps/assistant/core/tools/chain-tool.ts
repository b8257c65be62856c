// Looks things up: a transaction or a post, an address, a $name, a user number.
import { either, listOf, maybe, number, or, readAs, record, text, words } from '#common/shape.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { clipText } from '../conversation.ts'
import type { ToolDeps } from './deps.ts'
import { isoDay, numberList, numbersAtAny, plural, satsText } from './texts.ts'

const OUTPUTS_SHOWN = 8
const POSTS_SHOWN = 3

type LookUp = (found: string, deps: ToolDeps) => Promise<string>

/**
 * Turns a failed request into null, so that one source that is down only costs its own part of the
 * answer.
 */
const none = () => null
/** A stranger's text on one line. */
const quoted = (value: string, max: number, { hide }: ToolDeps): string => `"${clipText(hide(value), max)}"`
/**
 * Hides before it clips, because a shortened name would not be recognised. The `true` says that
 * the whole text is a name.
 */
const named = (name: string, max: number, { hide }: ToolDeps): string => clipText(hide(name, true), max)
/**
 * Returns '' when there is no usable date, so the words around it vanish too: `onDay(undefined, '
 * (', ')')` leaves no empty brackets.
 */
const onDay = (seconds: number | undefined, before: string, after = ''): string => {
  const day = isoDay(seconds)
  return day && before + day + after
}

const Post = record({
  post: record({
    handle: maybe(either(words, number)),
    anon: or((value) => Boolean(value), false),
    author_addr: maybe(words),
    author_name: maybe(words),
    name: maybe(words),
    ts: maybe(number),
    body: or(text, ''),
    likes: or(number, 0),
    replies: maybe(number),
    tips: or(number, 0),
    reply_to: maybe(words),
  }),
  replies: listOf((value) => value),
})

const Transaction = record({
  size: or(number, 0),
  vin: listOf((value) => value),
  vout: listOf(
    record({
      value: or(number, 0),
      scriptPubKey: or(record({ type: or(text, ''), addresses: listOf(text) }), { type: '', addresses: [] }),
    }),
  ),
  blockheight: or(number, 0),
  blocktime: maybe(number),
  confirmations: or(number, 0),
})

/**
 * 64 hex digits can name a post or a transaction, so the post is tried first. A reader that fails
 * counts as "no post" here, and the chain is still asked. If the explorer fails, the error goes up
 * to `runTool`, which words it.
 */
const lookupPostOrTx: LookUp = async (id, deps) => {
  const read = readAs(Post, await deps.reader(`/api/post/${id}`).catch(none))
  if (!read) return lookupTransaction(id, deps)
  const { post, replies } = read
  // The order matters: a user number wins, then anonymity, and the address is used only if the
  // post is not marked anonymous.
  const author = post.handle !== undefined ? `#${post.handle}` : post.anon ? 'someone anonymous' : post.author_addr
  const name = post.author_name ?? post.name
  const lines = [
    `A post on Quenrix by ${author ?? 'someone'}${name ? ` (${named(name, 40, deps)})` : ''}` +
      `${onDay(post.ts, ', ')}: ${quoted(post.body, 600, deps)}`,
    [
      plural(post.likes, 'like'),
      plural(post.replies ?? replies.length, 'reply', 'replies'),
      ...(post.tips ? [`${satsText(post.tips)} in tips`] : []),
    ].join(', ') + (post.reply_to ? `; a reply to ${post.reply_to}.` : '.'),
  ]
  return lines.join('\n')
}

async function lookupTransaction(id: string, { woc }: ToolDeps): Promise<string> {
  const tx = readAs(Transaction, await woc(`/tx/hash/${id}`))
  if (!tx) return `The chain has no transaction ${id}.`
  // The explorer gives whole coins as floating-point numbers, and 1.1 * 100000000 is
  // 110000000.00000001. Rounding each output before adding keeps the total a whole number of sats.
  const satsOf = (value: number) => Math.round(value * 100_000_000)
  // Adds up all the outputs, not just the ones listed below. One output of 0.5 and eight of 0.1
  // make 130,000,000 sats.
  const total = tx.vout.reduce((sum, { value }) => sum + satsOf(value), 0)
  // A missing height is read as 0, which therefore means that the transaction is still waiting for
  // a block.
  const standing =
    tx.blockheight > 0
      ? `in block ${groupDigits(tx.blockheight)}${onDay(tx.blocktime, ' (', ')')}, ${plural(tx.confirmations, 'confirmation')}`
      : 'not in a block yet'
  const outputs = tx.vout.slice(0, OUTPUTS_SHOWN).map(({ value, scriptPubKey: { type, addresses } }) => {
    if (type === 'nulldata') return 'a data output'
    return `${satsText(satsOf(value))} to ${addresses[0] ?? 'a script'}`
  })
  // Zero or negative when everything is listed, and then no "more" is added. Ten outputs give 2.
  const more = tx.vout.length - OUTPUTS_SHOWN
  return (
    `Transaction ${id}: ${standing}, ${groupDigits(tx.size)} bytes, ${plural(tx.vin.length, 'input')}, ` +
    `${plural(tx.vout.length, 'output')} paying ${satsText(total)} in all.\n` +
    `Outputs: ${outputs.join('; ')}${more > 0 ? `; and ${more} more` : ''}.`
  )
}

const Balance = record({ confirmed: number, unconfirmed: or(number, 0) })

const lookupAddress: LookUp = async (address, deps) => {
  // The four questions run at the same time. Each turns its own failure into null, since a single
  // rejection would make `Promise.all` lose the other three answers.
  const [balance, count, holders, names] = await Promise.all([
    deps.woc(`/address/${address}/balance`).then((answer) => readAs(Balance, answer), none),
    deps.txCount(address).catch(none),
    deps.holders().catch(none),
    deps.names().catch(none),
  ])
  // In rising order, so `numbers[0]` below is the lowest number at this address.
  const numbers = numbersAtAny(holders, [address])
  const name = names?.get(address)?.n
  // The unconfirmed part can be negative while money is leaving: 1,500,000 confirmed and -500,000
  // unconfirmed are told as 1,000,000 held. An unknown transaction count is left out, while a list
  // of holders that could not be read is told apart from one without this address.
  const said = [
    balance
      ? `Address ${address} holds ${satsText(balance.confirmed + balance.unconfirmed)}` +
        `${balance.unconfirmed ? `, ${satsText(balance.unconfirmed)} of it not in a block yet` : ''}.`
      : `What address ${address} holds could not be read just now.`,
    ...(count === null ? [] : [`It has had ${plural(count, 'transaction')}.`]),
    !holders
      ? 'Who it is on Quenrix could not be read just now.'
      : numbers.length === 0
        ? 'Quenrix knows no user number for it.'
        : `On Quenrix it is #${numbers[0]}'s${name ? ` (${named(name, 40, deps)})` : ''}` +
          `${numbers.length > 1 ? `; ${numbers.length} numbers in all: ${numberList(numbers)}` : ''}.`,
  ]
  return said.join(' ')
}

const Holder = record({
  handle: record({ owner_addr: or(text, ''), minted_ts: maybe(number) }),
  profile: or(record({ name: maybe(words), bio: maybe(words) }), {}),
  posts: listOf(record({ ts: maybe(number), body: or(text, '') })),
})

const lookupUserNumber: LookUp = async (n, deps) => {
  // Not caught here, so that a failing reader is reported as an error. "Nobody holds" is said only
  // when the answer has no holder in it.
  const read = readAs(Holder, await deps.reader(`/api/handle/${n}`))
  if (!read) return `Nobody holds #${n}.`
  const { handle, posts } = read
  const { name, bio }: { name?: string; bio?: string } = read.profile
  // Takes the first posts in the order the reader gives them; nothing is sorted here.
  const latest = posts.slice(0, POSTS_SHOWN).map(({ ts, body }) => onDay(ts, '(', ') ') + quoted(body, 160, deps))
  return [
    `#${n} is held by ${handle.owner_addr}${name ? `, named "${named(name, 60, deps)}"` : ''}` +
      `${onDay(handle.minted_ts, '; minted ')}.`,
    ...(bio ? [`Its profile says: ${quoted(bio, 300, deps)}`] : []),
    ...(latest.length > 0 ? [`Latest posts: ${latest.join('; ')}.`] : []),
  ].join('\n')
}

const Resolved = record({ address: words, identity: maybe(words), name: maybe(words) })

const lookupPayName: LookUp = async (name, deps) => {
  // The `$` belongs to the name and has to be encoded with it: bob is asked for as `%24bob`.
  const read = readAs(Resolved, await deps.reader(`/api/resolve/${encodeURIComponent(`$${name}`)}`))
  if (!read) return `Nobody holds $${name}.`
  // Without a separate identity, the paying address stands in for it. Numbers are looked for at
  // both, and `numbersAtAny` removes the duplicates.
  const { address, identity = address, name: called } = read
  // If the holders can't be read, only the user number is missing; the address to pay is still
  // told.
  const numbers = numbersAtAny(await deps.holders().catch(none), [identity, address])
  return (
    `$${name}${called ? ` ("${named(called, 40, deps)}")` : ''} pays to ${address}` +
    `${numbers.length > 0 ? `, and is #${numbers[0]}'s` : ''}.`
  )
}

/** The first pattern that matches decides how to look up what it captured. */
const FORMS: readonly [RegExp, LookUp][] = [
  [/\b([0-9a-f]{64})\b/i, (id, deps) => lookupPostOrTx(id.toLowerCase(), deps)],
  [/\b(1[1-9A-HJ-NP-Za-km-z]{25,34})\b/, lookupAddress],
  [/\$(\w{1,20})\b/, (name, deps) => lookupPayName(name.toLowerCase(), deps)],
  [/(?<![\w$])# ?(\d{1,7})\b/, lookupUserNumber],
  [/^\s*(?:user|number|no\.?)?\s*(\d{1,7})\s*$/i, lookupUserNumber],
]

export async function lookupChain(input: string, deps: ToolDeps): Promise<string> {
  // The order of the forms decides, not the place in the text: "#42 $bob" looks up $bob, because
  // names come before numbers. A bare number counts only if it is the whole input, give or take a
  // word like "No.", so "hello 42" matches nothing.
  for (const [form, lookUp] of FORMS) {
    const found = form.exec(input)?.[1]
    if (found) return lookUp(found, deps)
  }
  return 'Give it a transaction id, an address, a user number like #42, or a $handle.'
}
