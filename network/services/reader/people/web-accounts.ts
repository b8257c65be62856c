// Accounts of the sibling sites. Requests leave out what the reader knows or can work out, so each signed record is put
// together again before it is checked.
import { toHex, utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import type { WebAccountLink } from '#common/types/web-account.ts'
import { type Call, Refused, type Routes, recordIn } from '../../../service.ts'
import { signerOf } from '../signed.ts'

/**
 * Keeps accounts, one-use grants and hand-off boxes in three maps that live as long as the routes
 * made by `webAccountRoutes`. Orders of a reader identity are checked through `identityIn`, orders
 * of an account through `accountKeyIn`, whose key then leads to the account. An account becomes
 * linked either by a pass that was granted beforehand and comes along at signup or login, or by a
 * signed social pass. From then on the identity manages the link through `ownLink`.
 */
const LINKS_MAX = 3

interface Account {
  username: string
  pub: string
  salt: string
  iters: number
  auth: string
  blob: string
  link: (WebAccountLink & { identity: string }) | null
}

type Body = Record<string, unknown>

/**
 * A missing value hashes like the text "undefined" instead of failing, so callers that need a real
 * value have to test for it themselves.
 */
const hashOf = (text: unknown): string => toHex(sha256(utf8(String(text))))

/** The identity that signed an order. Refuses an order that names another one. */
function identityIn({ identity, t, pub, sig }: Body, kind: string, fields: object = {}): string {
  // The kind is part of `p`, so a signature for one kind of order belongs to a different record
  // than the same order of another kind. `fields` must match what the client signed.
  const { address } = signerOf({ p: `varnok-web-${kind}`, a: identity, ...fields, t, pub, sig })
  if (address !== identity) throw new Refused(403, { error: 'That is not your identity.' })
  return address
}

/**
 * Compares the key with nothing. Signup holds it against the owner of the name, and the other
 * routes look it up with `byKey`.
 */
const accountKeyIn = ({ t, pub, sig }: Body, kind: string, fields: object = {}): string =>
  signerOf({ p: `varnok-web-${kind}`, ...fields, t, pub, sig }).pub

export function webAccountRoutes(): Routes {
  const accounts = new Map<string, Account>()
  /** Hash of a pass → the identity that grants it, for one use. */
  const grants = new Map<string, string>()
  /** Hash of an id → the box that a site may take, once. */
  const handoffs = new Map<string, string>()

  // Links are stored on the accounts alone, so clearing `account.link` is enough to free a place
  // under the limit.
  const linksOf = (identity: string) => [...accounts.values()].filter(({ link }) => link?.identity === identity)

  function link(account: Account, identity: string): WebAccountLink {
    // Linking again hands back the same object, so `ts`, `as` and `kept` survive and the limit is
    // not consulted.
    if (account.link?.identity === identity) return account.link
    if (linksOf(identity).length >= LINKS_MAX)
      throw new Refused(409, { error: `${LINKS_MAX} accounts are linked to you already.` })
    account.link = { identity, username: account.username, ts: unixNow(), as: 0 }
    return account.link
  }

  // The grant came in under the hash of the pass, while signup and login bring the pass itself.
  // Without a pass, or with an unknown one, nothing happens and the call goes on.
  function redeem(account: Account, pass: unknown): void {
    const granted = hashOf(pass)
    const identity = grants.get(granted)
    if (pass === undefined || !identity) return
    link(account, identity)
    // Comes after `link`, so a grant is not used up when the limit makes `link` throw.
    grants.delete(granted)
  }

  const byKey = (pub: string): Account => {
    const account = [...accounts.values()].find((known) => known.pub === pub)
    if (!account) throw new Refused(404, { error: 'No account has that key.' })
    return account
  }

  function ownLink(identity: string, username: unknown): { account: Account; link: WebAccountLink } {
    const account = accounts.get(String(username))
    if (!account?.link || account.link.identity !== identity)
      throw new Refused(404, { error: 'That account is not linked to you.' })
    return { account, link: account.link }
  }

  const order = (answer: (body: Body) => unknown) => async (call: Call) => answer(await recordIn(call)) ?? {}

  return {
    'POST /api/varnok-web/links': order((body) => {
      const identity = identityIn(body, 'links')
      // JSON leaves out properties that are undefined, which keeps the identity out of the answer.
      const links = linksOf(identity).map(({ link }) => ({ ...link, identity: undefined }))
      return { links, max: LINKS_MAX }
    }),
    'POST /api/varnok-web/grant': order((body) => {
      const identity = identityIn(body, 'grant', { k: body.k })
      grants.set(String(body.k), identity)
    }),
    'POST /api/varnok-web/signup': order((body) => {
      const username = String(body.username)
      const pub = accountKeyIn(body, 'signup', { u: username })
      if (!/^[a-z0-9_]{3,20}$/.test(username)) throw new Refused(400, { error: 'That is no name for an account.' })
      const known = accounts.get(username)
      if (known && known.pub !== pub) throw new Refused(409, { error: `${username} is taken. Pick another name.` })
      const [salt, auth, blob] = [body.salt, body.auth, body.blob].map(String) as [string, string, string]
      // Signing up again with the same key keeps the stored account as it is: the new salt, auth
      // and blob are ignored, but a pass is still redeemed.
      const account = known ?? { username, pub, salt, iters: Number(body.iters), auth, blob, link: null }
      accounts.set(username, account)
      redeem(account, body.pass)
    }),
    /** Unknown names get a salt, too, and always the same one, so that nobody learns which names exist. */
    'GET /api/varnok-web/salt/:name': ({ part }) => {
      const { salt, iters } = accounts.get(part('name')) ?? {
        salt: hashOf(`salt ${part('name')}`).slice(0, 32),
        iters: 600_000,
      }
      return { salt, iters }
    },
    'POST /api/varnok-web/login': order(({ username, auth, pass }) => {
      const account = accounts.get(String(username))
      // An unknown name and a wrong password get the same answer.
      if (!account || account.auth !== auth) throw new Refused(403, { error: 'That name and password do not fit.' })
      redeem(account, pass)
      return { blob: account.blob }
    }),
    'POST /api/varnok-web/me': order((body) => ({ username: byKey(accountKeyIn(body, 'me')).username })),
    'POST /api/varnok-web/social': order((body) => {
      const { address, record: pass } = signerOf(Object(body.pass))
      // The account signs the hash of the pass's signature, which ties its order to this one pass.
      const account = byKey(accountKeyIn(body, 'social', { x: hashOf(pass.sig) }))
      const isPass = pass.p === 'morvik-pass' && pass.site === 'web' && pass.scope === 'social'
      // Written as a negation because a missing `expires` becomes NaN, for which `>` is false, so
      // such a pass is refused too.
      if (!isPass || pass.session !== account.pub || !(Number(pass.expires) > unixNow()))
        throw new Refused(400, { error: 'That pass is for something else.' })
      const linked = link(account, address)
      // `as` holds the expiry of the social pass; 0 stands for none, and ending it leaves the link
      // in place.
      linked.as = Number(pass.expires)
      return { until: linked.as }
    }),
    'POST /api/varnok-web/kept': order((body) => {
      // The signature covers the box by its hash, so the box that is stored has to be the one that
      // was signed for.
      const identity = identityIn(body, 'kept', { u: body.u, x: hashOf(body.box) })
      ownLink(identity, body.u).link.kept = String(body.box)
    }),
    'POST /api/varnok-web/social/end': order((body) => {
      ownLink(identityIn(body, 'social-end', { u: body.u }), body.u).link.as = 0
    }),
    'POST /api/varnok-web/unlink': order((body) => {
      ownLink(identityIn(body, 'unlink', { u: body.u }), body.u).account.link = null
    }),
    'POST /api/varnok-web/handoff': order((body) => {
      // Called for its refusal alone: a key without an account may not leave a box.
      byKey(accountKeyIn(body, 'handoff', { h: body.h, x: hashOf(body.box) }))
      handoffs.set(String(body.h), String(body.box))
    }),
    /** The site that was opened asks for this, with the id from its own address. */
    'GET /api/varnok-web/handoff/:id': ({ part }) => {
      const h = hashOf(part('id'))
      const box = handoffs.get(h)
      // Removed before the answer, so a second request with the same id finds nothing and gets the
      // 404.
      handoffs.delete(h)
      if (!box) throw new Refused(404, { error: 'That link was used already.' })
      return { box }
    },
  }
}
