// Checks the records for `signPost` before they are signed, paid for or sent, since the chat's own site on chain may
// ask for anything.
import { invalid } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { form, isFileRef, isUnsafePath, SEGMENT, SLUG } from '../forms.ts'

interface Kind {
  fits: (path: unknown) => boolean
  /** Whether to write the record on chain, if the network offers that. The wallet pays. */
  paid: boolean
}

const free = (path: string): Kind => ({ fits: form(path), paid: false })
const paid = (path: string): Kind => ({ fits: form(path), paid: true })

const SIGNED_KINDS: ReadonlyMap<string, Kind> = new Map([
  ['morvik-chat', free(`/chat/${SEGMENT}`)],
  ['morvik-chat-react', free(`/chat/${SEGMENT}/react`)],
  ['morvik-chat-edit', free(`/chat/${SEGMENT}/edit`)],
  ['morvik-chat-pin', free(`/chat/${SEGMENT}/pin`)],
  ['morvik-chat-delete', free(`/chat/${SEGMENT}/delete`)],
  ['varnok-icon', free(`/boards/${SLUG}/icon`)],
  ['morvik-board-edit', paid(`/boards/${SLUG}/edit`)],
  ['morvik-board-settings', free(`/boards/${SLUG}/settings`)],
  ['varnok-channel-access', free(`/boards/${SLUG}/channels/access`)],
  ['varnok-channel', paid(`/boards/${SLUG}/channels`)],
  ['varnok-mod', paid(`/boards/${SLUG}/moderate`)],
  ['varnok-keys', free('/varnok/keys')],
  ['varnok-nick', paid(`/boards/${SLUG}/nick`)],
  ['varnok-join', free('/varnok/joined')],
  ['varnok-roster', free(`/boards/${SLUG}/roster`)],
  ['varnok-group', free('/varnok/groups')],
  ['varnok-group-end', free(`/varnok/groups/${SLUG}/end`)],
  ['morvik-board-flag', free(`/boards/${SLUG}/flag`)],
  ['morvik-board-flag-give', free(`/boards/${SLUG}/flag/give`)],
])

/** An unsigned record. All its fields are texts. */
export type ChatRecord = { p: string } & Record<string, string>

const FIELD_MAX = 20_000
/** Fields that are added when a record is signed. If the site sends them, they are ignored. */
const OWN_FIELDS = new Set(['pub', 'sig', 't', 'pass'])

function fieldsOf(given: unknown, p: string): ChatRecord {
  const fields = Object.entries(given as object).filter(([name]) => !OWN_FIELDS.has(name))
  const isField = ([name, value]: [string, unknown]) =>
    /^[a-z][a-zA-Z0-9_]{0,31}$/.test(name) && typeof value === 'string' && value.length <= FIELD_MAX
  if (!fields.every(isField)) throw invalid('Varnok asked to sign something that is not a record.')
  return { ...Object.fromEntries(fields), p }
}

/** Returns the decoded part of a path after its n-th slash; null if it can't be decoded. */
function segment(path: string, n: number): string | null {
  try {
    return decodeURIComponent(path.split('/')[n] ?? '')
  } catch {
    return null
  }
}

/** Where a path names the room, server or group. The record must name the same one. */
const TARGETS = [
  { begins: '/chat/', at: 2, field: 'room', wrong: 'That message is for another room.' },
  { begins: '/boards/', at: 2, field: 'slug', wrong: 'That is for another server.' },
  { begins: '/varnok/groups/', at: 3, field: 'slug', wrong: 'That is for another group.' },
] as const

/** Returns the record if it may be signed for this path. Otherwise, throws an error that the user can read. */
export function checkedRecord(path: unknown, given: unknown): { record: ChatRecord; paid: boolean; path: string } {
  const p = pick(given, 'p')
  const kind = typeof p === 'string' ? SIGNED_KINDS.get(p) : undefined
  if (!kind || typeof p !== 'string' || typeof path !== 'string' || isUnsafePath(path) || !kind.fits(path))
    throw invalid('Varnok cannot have that signed.')
  const record = fieldsOf(given, p)
  for (const { begins, at, field, wrong } of TARGETS)
    if (path.startsWith(begins) && record[field] !== segment(path, at)) throw invalid(wrong)
  return { record, paid: kind.paid, path }
}

interface Extra {
  /** The kind of record that may have this field. */
  kind: string
  misplaced: string
  fits: (value: unknown) => boolean
  wrong: string
}

const PICTURE_MAX = 3_000_000
const isText = (value: unknown, longest: number, pattern = /^/): boolean =>
  typeof value === 'string' && value.length <= longest && pattern.test(value)

const FLAG_ALONE = "A picture and a name ride only with a server's flag being made."
const isFlag = form('[a-z0-9_-]{0,24}')

const EXTRAS: ReadonlyMap<string, Extra> = new Map([
  [
    'imgData',
    {
      kind: 'varnok-icon',
      misplaced: 'That picture will not do.',
      fits: (value) => isText(value, PICTURE_MAX, /^data:image\/(png|jpeg|webp|gif);base64,/),
      wrong: 'That picture will not do.',
    },
  ],
  [
    'file',
    {
      kind: 'morvik-chat',
      misplaced: 'A file goes only with a message.',
      fits: isFileRef,
      wrong: 'That file did not upload. Try it again.',
    },
  ],
  [
    'private',
    {
      kind: 'morvik-board-settings',
      misplaced: 'That setting will not do.',
      fits: (value) => typeof value === 'boolean' || typeof value === 'string',
      wrong: 'That setting will not do.',
    },
  ],
  [
    'flag',
    {
      kind: 'morvik-chat',
      misplaced: 'A flag goes only with a message.',
      fits: isFlag,
      wrong: 'That is not a flag.',
    },
  ],
  [
    'base64',
    {
      kind: 'morvik-board-flag',
      misplaced: FLAG_ALONE,
      fits: (value) => isText(value, PICTURE_MAX, /^[A-Za-z0-9+/]{16,}={0,2}$/),
      wrong: 'That picture will not do for a flag.',
    },
  ],
  [
    'name',
    {
      kind: 'morvik-board-flag',
      misplaced: FLAG_ALONE,
      fits: (value) => isText(value, 40),
      wrong: "That name will not do for a flag's picture.",
    },
  ],
])

/** Checks the unsigned fields that are sent with a record. `file` may be the whole answer to an upload. */
export function checkedExtras(p: string, given: unknown): Record<string, unknown> {
  const entries = typeof given === 'object' && given !== null ? Object.entries(given) : []
  for (const [name] of entries) if (!EXTRAS.has(name)) throw invalid('Varnok sent something extra it may not.')
  const extras: Record<string, unknown> = {}
  for (const [name, { kind, misplaced, fits, wrong }] of EXTRAS) {
    const sent = pick(given, name)
    if (sent === undefined || sent === null) continue
    if (p !== kind) throw invalid(misplaced)
    const value = name === 'file' ? (pick(sent, 'file') ?? sent) : sent
    if (!fits(value)) throw invalid(wrong)
    if (name !== 'flag' || value !== '') extras[name] = value
  }
  return extras
}
