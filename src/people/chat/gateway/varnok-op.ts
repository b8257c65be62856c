// What only the chat's own site on chain may ask of the network and the wallet, besides the requests that all sites may
// make. Each operation checks what the site asks for.

import { fromBase64 } from '#common/bytes.ts'
import { Failure, invalid } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick, printed } from '#common/json.ts'
import { formatBsv } from '#common/texts/money.ts'
import { phone } from '#phone/phone.ts'
import { isFeaturer } from '#reader/featurer.ts'
import { setViewAsMember, viewingAsMember } from '#reader/view-as-member.ts'
import { buyBoard } from '../../boards/buy-board.ts'
import { bareFile } from '../../pictures/bare-file.ts'
import { agreeToOwnFee } from '../../reader/posting.ts'
import { openReaderSession } from '../../reader/session.ts'
import { askChat, type Json } from '../ask.ts'
import { isDirectRoom, isKey, isPublicRoom, isSealedRoomKey } from '../forms.ts'
import { keptAnswerFor } from '../kept/pages.ts'
import { type LiveEvent, listenToChat } from '../live.ts'
import { addMeme, MEME_MAX, MEME_TYPES } from '../memes/library.ts'
import { chatNetworkLost, readChat } from '../reading.ts'
import { GENERAL, lockText } from '../rooms.ts'
import { restoreVarnokSelf } from '../settings/backup.ts'
import { moveRoomOnce } from '../settings/moving.ts'
import {
  inviteTo,
  joinServer,
  markServerRead,
  orderServers,
  postSetting,
  tellTyping,
  writePrefs,
} from '../settings/write.ts'
import { whenForgotten } from '../whose.ts'
import { postSigned } from '../writing/signed.ts'
import { uploadChatFile } from '../writing/upload.ts'
import { bytesIn, fetchBytes, saveFile } from './files.ts'
import { mayRead } from './paths.ts'

interface VarnokAnswer {
  value: unknown
  /** Buffers that are handed over to the site without being copied. */
  transfer?: ArrayBuffer[]
}

interface VarnokContext {
  /** Starts to send new messages to the site (see `varnokLive`). */
  live: () => void
}

/** The arguments from the site. They are not checked yet. */
type Args = Readonly<Record<string, unknown>>
type Operation = (args: Args, context: VarnokContext) => Promise<unknown>
const unknownOperation = () => invalid('Quenrix does not know that.')

/** Lets a site's arguments pass without a check. Only use this for functions that check them themselves. */
const unchecked = <Given>(args: Args): Given => args as Given

const viewNow = () => (viewingAsMember() ? 'member' : null)

/**
 * A reader session that can't be opened becomes `offline: true` instead of an error. Without an
 * address from the wallet, though, the whole operation fails.
 */
async function hello(): Promise<object> {
  const { address } = await window.quenrix.wallet.identityAddress()
  const [isOpen, founder] = await Promise.all([
    openReaderSession().then(
      () => true,
      () => false,
    ),
    isFeaturer(address, hosts.reader),
  ])
  // Restore lost settings in the background. If that fails, the next change of a setting tries again.
  if (isOpen) void restoreVarnokSelf().catch(() => {})
  else chatNetworkLost()
  return { addr: address, founder, view: viewNow(), offline: !isOpen }
}

/**
 * The id of the newest message that the site has, for each room. After an interruption, the site gets the newer
 * messages of the rooms in `shownBySite`.
 */
const given = new Map<string, number>()

/**
 * Raises the newest known id of a room and never lowers it: with 12 noted, a page with 9 and 10
 * leaves 12. An event without a room, such as a change of view, is ignored.
 */
function note(room: unknown, messages: unknown): void {
  if (typeof room !== 'string' || !Array.isArray(messages)) return
  // An id that is missing or not a number counts as 0, and an empty list gives -Infinity, so
  // neither passes the check for `newest > 0` below.
  const newest = Math.max(...messages.map((message) => Number(pick(message, 'id')) || 0))
  const last = given.get(room)
  if (newest > 0) given.set(room, Math.max(newest, last ?? 0))
}

/** The room that the site opened last, apart from the general room. */
let openedRoom = ''
/**
 * listenToChat calls this each time it catches up, so it gets the ids and the opened room as they
 * are then. A room without a noted message is left out, as there is no id to continue from.
 */
const shownBySite = () => new Map([...given].filter(([room]) => room === GENERAL || room === openedRoom))
whenForgotten(() => given.clear())

/**
 * Besides answering, a read of a room's messages shows which room is open and how far the site has
 * got. Both are noted only after the answer has arrived, so a failed read leaves them as they
 * were.
 */
async function get({ path }: Args): Promise<Json> {
  if (!mayRead(path)) throw invalid('Varnok cannot ask the network for that.')
  const answer = await readChat(path)
  const [, segment, query] = /^\/chat\/([^/]+)\/messages(\?.*)?$/.exec(path) ?? []
  // A page of older messages says nothing about the newest one, so it is not noted. Example:
  // `/chat/b%3ATEA/messages?after=5` gives the segment `b%3ATEA` and is noted; with `?before=5` it
  // is not.
  if (segment && !query?.startsWith('?before')) {
    const room = decodeURIComponent(segment)
    if (room !== GENERAL) openedRoom = room
    note(room, answer.messages)
  }
  return answer
}

/**
 * An error while reading the device's copy counts as no copy, so the site gets null. Only a path
 * that mayRead refuses is an error.
 */
async function kept({ path }: Args): Promise<Json | null> {
  if (!mayRead(path)) throw invalid('Varnok cannot ask the network for that.')
  return keptAnswerFor(path).catch(() => null)
}

const QUERY_MAX = 80

/**
 * The query is trimmed and cut to 80 characters before its length is checked. With fewer than 2
 * left, the answer is an empty list and the network isn't asked.
 */
async function find({ room, q }: Args): Promise<Json> {
  if (!isPublicRoom(room) && !isDirectRoom(room)) throw invalid('Varnok cannot ask the network for that.')
  const query = printed(q).trim().slice(0, QUERY_MAX)
  if (query.length < 2) return { messages: [] }
  return askChat(`/api/chat/${encodeURIComponent(room)}/messages?q=${encodeURIComponent(query)}`)
}

function directPair({ room, pub }: Args): [pub: string, room: string] {
  if (!isDirectRoom(room) || !isKey(pub)) throw invalid('Only a conversation between two is sealed this way.')
  return [pub, room]
}

/**
 * Like directPair, but also takes the key of a sealed room, for `lock` and `unlock`. Both return
 * `pub` first, the order in which the wallet's functions take the two.
 */
function sealingPair({ room, pub }: Args): [pub: string, room: string] {
  if ((!isDirectRoom(room) && !isSealedRoomKey(room)) || !isKey(pub))
    throw invalid("Only Varnok's own conversations are sealed here.")
  return [pub, room]
}

const TEXT_MAX = 200_000

/**
 * Text over the limit is refused, not cut as a search or a copied text is: otherwise a message
 * would be sealed without its end.
 */
async function lock(args: Args): Promise<string> {
  const [pub, room] = sealingPair(args)
  const text = printed(args.text)
  if (text.length > TEXT_MAX) throw invalid('That is too long to seal.')
  return lockText(text, pub, room)
}

async function open(args: Args): Promise<string> {
  const [pub, room] = directPair(args)
  const { box } = args
  if (typeof box !== 'string' || !/^[A-Za-z0-9+/]{40,120000}={0,2}$/.test(box))
    throw invalid('That is not a sealed box.')
  const { varnokOpen } = window.quenrix.wallet
  if (!varnokOpen) throw unknownOperation()
  return varnokOpen(box, pub, room)
}

async function roomId(args: Args): Promise<string> {
  const pair = directPair(args)
  const { varnokRoomId } = window.quenrix.wallet
  if (!varnokRoomId) throw unknownOperation()
  return varnokRoomId(...pair)
}

async function tag({ room, pub }: Args): Promise<string> {
  if (!isSealedRoomKey(room) || !isKey(pub)) throw invalid("Only a sealed room's key has a tag.")
  const { varnokTag } = window.quenrix.wallet
  if (!varnokTag) throw unknownOperation()
  return varnokTag(pub, room)
}

/**
 * The longest base64 text of a meme: 8,388,608 bytes make 2,796,203 groups of 4 characters,
 * 11,184,812 in all, and 4 more are allowed. This is checked before decoding; addMeme then checks
 * the exact number of bytes.
 */
const BASE64_MAX = 4 * Math.ceil(MEME_MAX / 3) + 4

function decoded(base64: unknown): Uint8Array {
  if (typeof base64 !== 'string') throw invalid('That picture could not be read.')
  if (base64.length > BASE64_MAX) throw invalid(`A meme can be up to ${MEME_MAX / 1_048_576} MB.`)
  try {
    return fromBase64(base64)
  } catch {
    throw invalid('That picture could not be read.')
  }
}

/**
 * Turns the site's loose values into what addMeme expects. Tags may be a list or one text:
 * `#cat,dog` is split into an empty text, `cat` and `dog`, which addMeme passes to cleanTags. The
 * owner is the wallet's identity, not an address from the site.
 */
async function addMemeOf({ contentType, base64, title, tags, nsfw }: Args): Promise<object> {
  const type = MEME_TYPES.find((known) => known === contentType)
  if (!type) throw invalid('A meme is a picture: PNG, JPEG, GIF or WebP.')
  const bytes = decoded(base64)
  const { address: me } = await window.quenrix.wallet.identityAddress()
  const words = Array.isArray(tags) ? tags.map(printed) : printed(tags).split(/[,#\n]+/)
  const meme = { bytes, type, title: printed(title), tags: words, nsfw: nsfw === true, me }
  // addMeme calls `onOwn` only if the network leaves the writing to the user's wallet. If
  // agreeToOwnFee throws there, nothing is paid.
  const { ref, by } = await addMeme({ ...meme, onOwn: () => agreeToOwnFee(bytes.length) })
  return { ref, by }
}

/**
 * The tag is put in capitals before the check, so `tea` becomes `TEA`. A wrong tag is refused,
 * since it also appears in the title of the payment dialog, while a long name or description is
 * just cut.
 */
async function buy(args: Args): Promise<object> {
  const slug = printed(args.slug).toUpperCase()
  if (!/^[A-Z0-9]{1,8}$/.test(slug)) throw invalid('A tag is 1 to 8 letters or digits.')
  const name = printed(args.name).trim().slice(0, 60)
  if (name.length < 2) throw invalid('Give your server a name.')
  const description = printed(args.description).trim().slice(0, 300)
  const { address } = await window.quenrix.wallet.identityAddress()
  const bought = await buyBoard(address, { slug, name, description }, (satoshis, warning) =>
    phone.dialogs.confirm({
      title: `Start the server ${slug}?`,
      message: `It costs ${formatBsv(satoshis)} BSV, paid from this wallet. ${warning}`.trim(),
      yes: 'Pay',
      no: 'Cancel',
    }),
  )
  if (!bought) throw new Failure('declined', 'You cancelled it, so nothing was paid.')
  return bought
}

async function upload({ bytes, mime, name, chain }: Args): Promise<Json> {
  const file = bytesIn(bytes)
  if (!file) throw invalid('There is no file.')
  const isPicture = typeof mime === 'string' && /^(image|video)\//.test(mime)
  return uploadChatFile({
    bytes: isPicture ? bareFile(file) : file,
    ...(typeof mime === 'string' && { mime }),
    ...(typeof name === 'string' && { name }),
    chain: chain === true,
  })
}

const COPIED_MAX = 500

async function copy({ text }: Args): Promise<true> {
  await navigator.clipboard.writeText(printed(text).slice(0, COPIED_MAX))
  return true
}

async function view({ member }: Args): Promise<object> {
  setViewAsMember(Boolean(member))
  return { view: viewNow() }
}

/**
 * Answers at once, without waiting for a connection. Messages come later, through what
 * `context.live` has started.
 */
async function live(_: Args, context: VarnokContext): Promise<true> {
  context.live()
  return true
}

/**
 * The names come from the site. A Map finds only the entries listed here, where a plain object
 * would also find inherited names such as `constructor`. `bytes` is not among them, since varnokOp
 * has to list its buffer for the transfer.
 */
const OPERATIONS: ReadonlyMap<string, Operation> = new Map<string, Operation>([
  ['hello', hello],
  ['get', get],
  ['kept', kept],
  ['find', find],
  ['roomId', roomId],
  ['open', open],
  ['lock', lock],
  ['unlock', async (args) => window.quenrix.wallet.dmUnlock(printed(args.b64), ...sealingPair(args))],
  ['tag', tag],
  ['save', saveFile],
  ['copy', copy],
  ['view', view],
  ['live', live],
  ['move', ({ room, ...how }) => moveRoomOnce(room, how)],
  ['signed', (args) => postSigned(unchecked(args))],
  ['upload', upload],
  ['meme-add', addMemeOf],
  ['buy', buy],
  ['post', ({ path, body }) => postSetting(path, unchecked((body ?? {}) as Args))],
  ['prefs', (args) => writePrefs(unchecked(args))],
  ['order', ({ order }) => orderServers(order as string[])],
  ['read', ({ slug }) => markServerRead(slug as string)],
  ['join', (args) => joinServer(unchecked(args))],
  ['invite', (args) => inviteTo(unchecked(args))],
  ['typing', ({ room, stop }) => tellTyping(room as string, Boolean(stop))],
])

/** Runs an operation for the chat's site. If this throws, the site gets the error's message. */
export async function varnokOp(op: string, args: Args, context: VarnokContext): Promise<VarnokAnswer> {
  if (op === 'bytes') {
    const file = await fetchBytes(args.path)
    // The buffer is part of the value and also listed in `transfer`, so it moves to the site and
    // can't be used here afterwards.
    return { value: file, transfer: [file.bytes] }
  }
  const operation = OPERATIONS.get(op)
  if (!operation) throw unknownOperation()
  return { value: await operation(args, context) }
}

/** Sends new messages to the open site. Returns a function that stops this. */
export const varnokLive = (tell: (event: LiveEvent) => void): (() => void) =>
  listenToChat((event) => {
    // Noted first, so that the next catch-up starts after this message and doesn't report it
    // again.
    note(event.room, [event.msg])
    tell(event)
  }, shownBySite)
