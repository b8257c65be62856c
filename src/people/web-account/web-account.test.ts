/*
 * Runs the web account modules against a network that is opened once and shared by the tests, with
 * the wallet of one person, ann. Accounts and links outlive the test that made them, so a test
 * unlinks what it made; later tests compare the whole list of links. Storage on the device and the
 * wallet start afresh before each test. Failures are staged by swapping single functions of the
 * ports, mostly `post`, while the remaining functions stay real.
 */
import '../../../test/page-in-node.ts'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { fromBase64, fromUtf8 } from '#common/bytes.ts'
import { shortenPauses, unixNow } from '#common/clock.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import type { WebAccountPorts } from '#common/types/web-account.ts'
import { jsonPost } from '#reader/answer.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { person, walletOf } from '../../../test/person.ts'
import { accountWords, entropyFromWords } from './account.ts'
import { accountFromWords, logInWebAccount } from './bring-in.ts'
import { getFromNetwork } from './calls.ts'
import { webAccountHandoffTo, webAccountHandoffUrl } from './hand-over.ts'
import { brevholdUrl } from './launch.ts'
import { loadLinkedAccounts } from './linked-accounts.ts'
import { grantSiteLink, listWebAccountLinks, openKeptWebAccount, unlinkWebAccount } from './links.ts'
import { openSealedEntropy, passwordKeys, passwordProblem, sealAccount } from './password.ts'
import { walletWebAccountPorts } from './ports.ts'
import { renewLinkedWebAccounts } from './renewal.ts'
import { endShowAsMe, renewShowAsMe, showAsMe } from './show-as-me.ts'
import { AccountNotKept, makeWebAccount } from './sign-up.ts'

const ann = person('ann')
const me = ann.address
const PASSWORD = 'a long walk home'

let network: Network
beforeAll(async () => {
  network = await openNetwork()
  // From here on `hosts` points at the test network. Modules read it when they build an address,
  // so this must run before the first request.
  setHosts(network.hosts)
})
afterAll(() => network.close())
beforeEach(() => {
  // Deriving a key from a password is slow on purpose. Here it takes only a thousandth of the rounds.
  const { deriveBits } = crypto.subtle
  // `passwordKeys` checks its limits before it gets here, so it still sees 600,000 rounds while
  // only 600 are run. Signing up and logging in both go through this mock, so the keys they derive
  // still match.
  vi.spyOn(crypto.subtle, 'deriveBits').mockImplementation((how, ...rest) => {
    const slow = how as Pbkdf2Params
    return deriveBits.call(crypto.subtle, { ...slow, iterations: slow.iterations / 1000 }, ...rest)
  })
  fakeFacade({ wallet: walletOf(network, ann) })
  // Unfinished sign-ups and renewal times are stored under ann's address, so leftovers of one test
  // would change what the next one does.
  localStorage.clear()
})

/**
 * Asks the network each time, so the tests see what is stored there and not a copy on the device.
 */
const links = async () => (await listWebAccountLinks(me, walletWebAccountPorts())).links

test('a web account can be made, opened by password, words or wallet, shown as the user, and unlinked', async () => {
  const ports = walletWebAccountPorts()
  const account = await makeWebAccount(me, ' Ann_Web ', PASSWORD, ports)
  expect(account.username).toBe('ann_web')
  const [link] = await links()
  // The precision of -1 allows a difference of less than 5 seconds, since the clock moves on
  // between signing and this check.
  expect(link).toMatchObject({ username: 'ann_web', as: expect.closeTo(unixNow() + 30 * 86_400, -1) })
  // The fallback only satisfies the type. An account has no `kept`, so without a link this would
  // give null and the test would fail.
  expect(await openKeptWebAccount(link ?? account, ports)).toEqual(account)
  expect(await logInWebAccount('ANN_web', PASSWORD, ports)).toEqual(account)
  expect(await accountFromWords(`1. ${accountWords(account)}!`, ports)).toEqual(account)
  await expect(logInWebAccount('ann_web', 'another one', ports)).rejects.toThrow('That name and password do not fit.')
  // An empty password counts as none, so the sign-up passes the password check and it is the
  // network that refuses the name.
  await expect(makeWebAccount(me, 'ann_web', '', ports)).rejects.toThrow('ann_web is taken. Pick another name.')
  // Both sign-ups wrote an entry before they asked the network. The first was dropped once the
  // account was kept, the second because the refusal was clear.
  expect(localStorage).toHaveLength(0)

  await endShowAsMe(me, 'ann_web', ports)
  // Ending the pass sets its end to 0 but leaves the link in the list.
  expect(await links()).toMatchObject([{ as: 0 }])
  await showAsMe(me, account, ports)
  expect((await links())[0]?.as).toBeGreaterThan(unixNow())
  await unlinkWebAccount(me, 'ann_web', ports)
  expect(await links()).toEqual([])
  expect(await logInWebAccount('ann_web', PASSWORD, ports)).toEqual(account)
})

/** The wallet's functions for web accounts. Requests to `path` fail while `broken` returns true. */
function portsWithout(path: string, broken: () => boolean): WebAccountPorts {
  return {
    ...walletWebAccountPorts(),
    post: async (to, body) => {
      // `broken` is asked at each request, so a test can repair the connection halfway. A
      // TypeError is what `fetch` itself throws when a connection fails.
      if (to.endsWith(path) && broken()) throw new TypeError('fetch failed')
      return fetch(hosts.reader + to, jsonPost(body))
    },
  }
}

test('a new web account that cannot be saved at once is not lost: its words are shown, and it is saved later', async () => {
  shortenPauses(0.01)
  let isBroken = true
  // Storing the encrypted account is the last step of `showAsMe`. The account is therefore made,
  // and then all three tries to keep it fail.
  const ports = portsWithout('/kept', () => isBroken)
  const failure: unknown = await makeWebAccount(me, 'lost_one', undefined, ports).catch((error: unknown) => error)
  expect(failure).toBeInstanceOf(AccountNotKept)
  const { account } = failure as AccountNotKept
  // The entry is also read by its key, because spreading a storage object need not list its items.
  // The secret may be stored only in encrypted form.
  expect(JSON.stringify({ ...localStorage, kept: localStorage.getItem(`quenrix.webMade:${me}`) })).not.toContain(
    account.entropy,
  )
  isBroken = false
  expect((await loadLinkedAccounts(me, ports)).links).toMatchObject([{ username: 'lost_one', account }])
  expect(localStorage.getItem(`quenrix.webMade:${me}`)).toBeNull()
  await unlinkWebAccount(me, 'lost_one', ports)
})

test('a sign-up whose answer was lost still counts', async () => {
  const ports = walletWebAccountPorts()
  const post: WebAccountPorts['post'] = async (path, body) => {
    // The request is really sent before the error is thrown, so the account exists although the
    // caller sees a failure. `makeWebAccount` has to find that out by asking for the account's
    // name.
    const answer = await ports.post(path, body)
    if (path.endsWith('/signup')) throw new TypeError('fetch failed')
    return answer
  }
  expect((await makeWebAccount(me, 'second', undefined, { ...ports, post })).username).toBe('second')
  await unlinkWebAccount(me, 'second', ports)
})

test('a web account is only made if its secret is safe, even when the answer is lost', async () => {
  const ports = walletWebAccountPorts()
  // With no room to store the secret, `makeWebAccount` must stop before it asks the network for
  // anything.
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  await expect(makeWebAccount(me, 'kept_safe', undefined, ports)).rejects.toThrow('no room left')
  full.mockRestore()
  expect(await links()).toEqual([])

  // The answer is lost, and then the network is too busy to say whether there is such an account.
  const post: WebAccountPorts['post'] = async (path, body) => {
    // A busy answer says neither yes nor no, so `exists` gives null and the stored secret must
    // stay.
    if (path.endsWith('/me')) return Response.json({ error: 'Slow down.' }, { status: 429 })
    const answer = await ports.post(path, body)
    if (path.endsWith('/signup')) throw new TypeError('fetch failed')
    return answer
  }
  await expect(makeWebAccount(me, 'kept_safe', undefined, { ...ports, post })).rejects.toThrow()
  expect((await loadLinkedAccounts(me, ports)).links).toMatchObject([
    { username: 'kept_safe', account: expect.anything() },
  ])
  await unlinkWebAccount(me, 'kept_safe', ports)
})

test('the secret of a web account is kept while the network may not know the account yet', async () => {
  const ports = walletWebAccountPorts()
  let knows = false
  const post: WebAccountPorts['post'] = async (path, body) => {
    // Here the network does say that there is no such account. The secret is still kept, because
    // the sign-up itself failed without a clear refusal.
    if (path.endsWith('/me') && !knows) return Response.json({ error: 'No such account.' }, { status: 404 })
    const answer = await ports.post(path, body)
    if (path.endsWith('/signup')) throw new TypeError('fetch failed')
    return answer
  }
  const late = { ...ports, post }
  await expect(makeWebAccount(me, 'late_one', undefined, late)).rejects.toThrow('could not be reached')
  expect((await loadLinkedAccounts(me, late)).links.filter(({ account }) => account)).toEqual([])
  // Two days later, something else than the network answers.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 2 * 86_400_000)
  // A page without a name gives null in `exists`, not false, so even this late the entry must
  // survive.
  const repairs: WebAccountPorts['post'] = async () => new Response('<h1>Back soon</h1>')
  await loadLinkedAccounts(me, { ...ports, post: repairs }).catch(() => {})
  clock.mockRestore()
  knows = true
  expect((await loadLinkedAccounts(me, late)).links).toMatchObject([
    { username: 'late_one', account: expect.anything() },
  ])
  await unlinkWebAccount(me, 'late_one', ports)
})

test('a web account is not shown as another identity that the user has just switched to', async () => {
  const ports = walletWebAccountPorts()
  const account = await makeWebAccount(me, 'anns_own', undefined, ports)
  const sent = vi.fn(ports.post)
  const switched = { ...ports, post: sent, sign: person('bob').signRecord as typeof ports.sign }
  await expect(showAsMe(me, account, switched)).rejects.toThrow('You switched to another wallet')
  // The signer's address is compared before the first request, so not even the account's own
  // signature is sent.
  expect(sent).not.toHaveBeenCalled()
  await unlinkWebAccount(me, 'anns_own', ports)
})

/** Does what a web site does when it is opened with this address. */
async function redeem(address: string) {
  // The part after "#" holds an id, which fetches the box, and the key that opens it. Only the id
  // is sent to the reader.
  const [, id = '', key = ''] = /#in=([\w-]+)\.([\w-]+)$/.exec(address) ?? []
  const answer = await (await fetch(`${network.hosts.reader}/api/varnok-web/handoff/${id}`)).json()
  if (!answer.box) return answer
  const box = fromBase64(answer.box)
  const seal = await crypto.subtle.importKey('raw', fromBase64(key), 'AES-GCM', false, ['decrypt'])
  // The first 12 bytes of the box are the IV, and the rest is the ciphertext.
  const open = { name: 'AES-GCM', iv: box.slice(0, 12) }
  return JSON.parse(fromUtf8(new Uint8Array(await crypto.subtle.decrypt(open, seal, box.slice(12)))))
}

test('the app can open its own sites logged in, but no others, and each link works once', async () => {
  const ports = walletWebAccountPorts()
  const account = await makeWebAccount(me, 'third', PASSWORD, ports)
  const address = await webAccountHandoffTo('varnok', account, ports)
  expect(address.startsWith(`${hosts.chatSite}#in=`)).toBe(true)
  expect(await redeem(address)).toEqual({ v: 1, u: 'third', e: account.entropy })
  expect(await redeem(address)).toEqual({ error: 'That link was used already.' })
  expect(await redeem(await brevholdUrl(me, ports))).toMatchObject({ u: 'third' })
  expect(await brevholdUrl(null, ports)).toBe(hosts.townGame)
  // The second address starts like the town game but continues with "." instead of "/". The third
  // fails because the address of a sibling site must match as a whole.
  for (const stranger of ['https://a.example/', `${hosts.townGame}.a.example/`, `${hosts.chatSite}/x`])
    await expect(webAccountHandoffUrl(stranger, account, ports)).rejects.toThrow('That is not a site of ours.')
  // For the town game a path is allowed and kept, while the old part after "#" is replaced.
  expect(await webAccountHandoffUrl(`${hosts.townGame}/inn#old`, account, ports)).toMatch(
    /\/inn#in=[\w-]{24}\.[\w-]{43}$/,
  )

  // A pass links the account that logs in with it. A failed login links nothing.
  await unlinkWebAccount(me, 'third', ports)
  const [, pass] = (await grantSiteLink('ombrick', me, ports)).split('?pass=')
  const { salt } = await getFromNetwork(ports, 'salt/third')
  const logIn = async (password: string) => {
    const { auth } = await passwordKeys(password, String(salt))
    // Posts directly, so that the pass goes along with the login. The default number of rounds
    // fits, because `sealAccount` used the same.
    return (await ports.post('/api/varnok-web/login', { username: 'third', auth, pass })).ok
  }
  // The items are awaited from left to right, so the links are listed after the login. The next
  // line uses the same pass, which shows that a failed login does not use it up.
  expect([await logIn('another one'), await links()]).toEqual([false, []])
  expect([await logIn(PASSWORD), await links()]).toMatchObject([true, [{ username: 'third' }]])
  await unlinkWebAccount(me, 'third', ports)
})

test('the pass of a web account is renewed in its last ten days, and checked every twelve hours', async () => {
  const ports = walletWebAccountPorts()
  const account = await makeWebAccount(me, 'fourth', undefined, ports)
  const [link] = await links()
  for (const [days, renewed] of [
    [11, false],
    [9, true],
    [-1, false],
  ] as const) {
    // Only the end of the pass is changed. With 11 days left it is too early, with 9 it is
    // renewed, and a pass that ended a day ago is left alone.
    const aging = { ...(link ?? { username: '', ts: 0 }), as: unixNow() + days * 86_400 }
    expect(await renewShowAsMe(me, aging, ports)).toBe(renewed)
  }
  await renewLinkedWebAccounts(me)
  // This device has not listed the links yet, so the renewal returns before it writes a time.
  expect(localStorage.getItem(`quenrix.webRenewAt:${me}`)).toBeNull()
  await loadLinkedAccounts(me, ports)
  await renewLinkedWebAccounts(me)
  const renewedAt = localStorage.getItem(`quenrix.webRenewAt:${me}`)
  expect(Number(renewedAt)).toBeGreaterThan(0)
  await renewLinkedWebAccounts(me)
  expect(localStorage.getItem(`quenrix.webRenewAt:${me}`)).toBe(renewedAt)
  // Exactly twelve hours ago. The renewal is skipped only below that limit, so this is just old
  // enough.
  const before = Date.now() - 43_200_000
  localStorage.setItem(`quenrix.webRenewAt:${me}`, String(before))
  await renewLinkedWebAccounts(me)
  expect(Number(localStorage.getItem(`quenrix.webRenewAt:${me}`))).toBeGreaterThan(before)
  await unlinkWebAccount(me, account.username, ports)
})

test.each([
  ['1111111', undefined, 'A password is 8 characters or more.'],
  ['11111111', undefined, 'That password is one people try first. Pick another.'],
  ['Varnok_2026', undefined, 'That password is one people try first. Pick another.'],
  ['a long walk', 'a long talk', 'The two passwords are not the same.'],
  ['a long walk', 'a long walk', null],
])('the password %s, repeated as %s, has this problem: %s', (password, repeated, problem) => {
  // The order of the checks matters: seven ones are also a repeated character, but the length is
  // reported first. "Varnok_2026" is caught after it is put in lower case.
  expect(passwordProblem(password, repeated)).toBe(problem)
})

test('a password is never tried with too few rounds, and opens only what it sealed', async () => {
  const entropy = '0123456789abcdef'.repeat(2)
  // The last two values lie one step outside the limits of 100,000 and 5,000,000.
  for (const rounds of [1, 99_999, 5_000_001])
    await expect(passwordKeys(PASSWORD, 'ab', rounds)).rejects.toThrow('unsafe check of your password')
  const { seal, blob } = await sealAccount(PASSWORD, entropy)
  expect(await openSealedEntropy(seal, blob)).toBe(entropy)
  const other = await passwordKeys('another one', 'ab', 100_000)
  await expect(openSealedEntropy(other.seal, blob)).rejects.toThrow('That password does not open this account.')
  // The extra character makes the IV 17 characters long where the pattern wants 16, so the blob is
  // refused before it is decrypted.
  await expect(openSealedEntropy(seal, blob.replace('g1.', 'g1.A'))).rejects.toThrow('That is not a sealed key.')
})

test.each([
  ['one two three', 'Recovery words are twelve words.'],
  [`${'abandon '.repeat(11)}abandon`, 'Those words do not check out.'],
])('the words "%s" are refused', (words, why) => {
  expect(() => entropyFromWords(words)).toThrow(why)
})

test.each(['legal winner', '1. Legal 2. Winner', 'legal wınner', 'LEGAL WİNNER'])(
  'the words "%s …" are read',
  (start) => {
    // Numbering, capitals and the Turkish forms of "i" must all lead to the same twelve words, and
    // so to the same 16 bytes.
    const words = `${start} thank year wave sausage worth useful legal winner thank yellow`
    expect(entropyFromWords(words)).toBe('7f'.repeat(16))
  },
)
