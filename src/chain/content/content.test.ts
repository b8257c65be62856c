import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { fromBase64, fromUtf8, toBase64, utf8 } from '#common/bytes.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import type { Request } from '#common/request.ts'
import { inscribe, storeFile } from '../../../network/assets.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { extractInnerReference } from './inner-reference.ts'
import { modelPartCandidates } from './model-parts.ts'
import { checkModel, packModel, sniffImageType } from './models.ts'
import { resolveContent } from './resolve.ts'

const outside = { ...hosts }
let network: Network
beforeAll(async () => {
  network = await openNetwork()
})
beforeEach(() => setHosts(network.hosts))
afterEach(() => {
  for (const name of ['content', 'ordinals', 'old-files']) network.fault(name, null)
})
afterAll(() => network.close())

const owner = '1BgGZ9tcN4rm9KBzDn7KprQz87SZ26SAMH'
const ink = (contentType: string, body: string | Uint8Array) => inscribe(network.main, owner, { contentType, body })
const png = Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 1, 2, 3)

/** A picture behind so many wrappers. */
function wrapped(times: number): { picture: string; reference: string } {
  const picture = ink('image/png', png)
  let reference = picture
  for (let i = 0; i < times; i++) reference = ink('text/html', `<p>${i}</p><img alt="" src="/content/${reference}">`)
  return { picture, reference }
}

test.each([
  [0, 'image', 0],
  [1, 'image', 1],
  [3, 'image', 3],
  [4, 'unknown', 4],
])('a picture behind %i wrappers: %s', async (times, kind, hops) => {
  const { picture, reference } = wrapped(times)
  const shown = kind === 'image'
  expect(await resolveContent(reference)).toEqual({
    url: shown ? `${hosts.content[0]}/content/${picture}` : null,
    contentType: shown ? 'image/png' : null,
    hops,
    kind,
  })
})

test('small drawings may be wrappers, large ones are pictures', async () => {
  const { picture } = wrapped(0)
  const drawing = (more: string) => `<svg xmlns:xlink="x"><image xlink:href='/content/${picture}'/>${more}</svg>`
  const small = ink('image/svg+xml', drawing(''))
  const large = ink('image/svg+xml', drawing(' '.repeat(20_000)))
  expect(await resolveContent(small)).toMatchObject({ hops: 1, contentType: 'image/png' })
  expect(await resolveContent(large)).toMatchObject({ hops: 0, contentType: 'image/svg+xml' })
  expect(await resolveContent(ink('image/svg+xml', '<svg/>'))).toMatchObject({ hops: 0, kind: 'image' })
})

test('the next server is asked when one is down, and files of the B protocol are found as well', async () => {
  const piece = ink('image/png', png)
  network.fault('content', { drop: true })
  expect((await resolveContent(piece)).url).toBe(`${hosts.content[1]}/content/${piece}`)
  network.fault('ordinals', { refuse: { status: 503 } })
  const file = storeFile(network.main, 'image/png', png)
  expect((await resolveContent(file)).url).toBe(`${hosts.content[2]}/content/${file}`)
  expect(await resolveContent('ab'.repeat(32))).toMatchObject({ url: null, kind: 'unknown', hops: 0 })
  expect(await resolveContent('../control/state')).toMatchObject({ url: null })
})

const id = `${'ab'.repeat(32)}_0`
test.each([
  [`<IMG class=x SRC=/content/${id}>`, id],
  [`<img src="https://ordfs.network/content/${id}">`, id],
  [`"/content/${id.replace('_0', '_1')}" <img src='/content/${id}'>`, id],
  [`![a hat](/content/${id})`, id],
  [`{"image":"/content/${id}"}`, id],
  [`see b://${id}`, id.slice(0, 64)],
  [`/content/${id}`, null],
  ['<img src="/content/abc">', null],
])('what %s points at', (text, reference) => expect(extractInnerReference(text)).toBe(reference))

const model = (...parts: Readonly<Record<string, readonly object[]>>[]) =>
  JSON.stringify(Object.assign({ asset: { version: '2.0' } }, ...parts))
const urlOf = (outpoint: string) => `${hosts.content[0]}/content/${outpoint}`

test('a model is packed with the parts that it keeps elsewhere', async () => {
  const geometry = storeFile(network.main, 'application/octet-stream', utf8('geometry'))
  const texture = storeFile(network.main, 'application/octet-stream', png)
  const inside = { uri: 'data:;base64,AA==' }
  const url = urlOf(
    ink(
      'model/gltf+json',
      model({
        buffers: [{ uri: `b://${geometry}`, byteLength: 8 }, inside],
        images: [{ uri: `${hosts.files[1]}/${texture}.png` }],
      }),
    ),
  )
  expect(await checkModel(url)).toMatchObject({ loadable: true })
  const [type, packed = ''] = (await packModel(url)).split(',')
  expect(type).toBe('data:model/gltf+json;base64')
  expect(JSON.parse(fromUtf8(fromBase64(packed)))).toMatchObject({
    buffers: [{ uri: `data:application/octet-stream;base64,${toBase64(utf8('geometry'))}` }, inside],
    images: [{ uri: `data:image/png;base64,${toBase64(png)}` }],
  })
  const size = (await (await fetch(url)).arrayBuffer()).byteLength + 'geometry'.length + png.length
  await expect(packModel(url, { maxBytes: size })).resolves.toContain('data:')
  await expect(packModel(url, { maxBytes: size - 1 })).rejects.toThrow('That model is too large to show.')
})

test.each([
  ['that it does not hold', { accessors: [{ count: 1e9, type: 'VEC3' }, { count: -1e9 }] }],
  [
    'that it shows too often',
    {
      accessors: [{ count: 30_000 }],
      meshes: [{ primitives: [{ attributes: { POSITION: 0 } }] }],
      nodes: Array(1_000).fill({ mesh: 0 }),
    },
  ],
])('a small model with millions of points %s is not shown', async (_, parts) => {
  const url = urlOf(ink('model/gltf+json', model(parts)))
  await expect(packModel(url)).rejects.toThrow('That model is too large to show.')
})

test('a model whose host is gone says so', async () => {
  network.fault('old-files', { drop: true })
  const part = `${hosts.files[1]}/part.bin`
  const url = urlOf(ink('model/gltf+json', model({ buffers: [{ uri: part, byteLength: 9 }] })))
  const { host } = new URL(part)
  expect(await checkModel(url)).toMatchObject({ loadable: false, missingHosts: [host] })
  await expect(packModel(url)).rejects.toThrow(`This model's parts are kept on ${host}, which is not answering`)
  network.fault('old-files', null)
  expect((await checkModel(url)).loadable).toBe(false)
})

test('binary models go as they are; what is none is refused', async () => {
  const binary = urlOf(ink('model/gltf-binary', 'glTF and the rest'))
  expect(await checkModel(binary)).toEqual({ loadable: true, missingHosts: [], reason: null })
  expect(await packModel(binary)).toBe(`data:model/gltf-binary;base64,${btoa('glTF and the rest')}`)
  await expect(packModel(binary, { maxBytes: 16 })).rejects.toThrow('too large')
  const text = urlOf(ink('text/plain', 'no model'))
  expect(await checkModel(text)).toMatchObject({ loadable: false, reason: 'The model file could not be read.' })
  await expect(packModel(urlOf('ab'.repeat(32)))).rejects.toThrow('The model could not be downloaded (404).')
})

test('a model that was sent asks no host of its sender', async () => {
  const asked: string[] = []
  const json = model({ images: [{ uri: 'https://tracker.example/for-ann.png' }] })
  const chunk = (text: string) => `${String.fromCharCode(text.length)}\0\0\0JSON${text}`
  const binary = `glTF\x02\0\0\0\0\0\0\0${chunk(json)}`
  for (const file of [json, binary]) {
    const fetchFn: Request = async (url) => {
      asked.push(url)
      return new Response(file)
    }
    await expect(packModel('https://a.example/m', { fetchFn })).rejects.toThrow('kept on tracker.example.')
  }
  // The viewer goes by the last description, or by the one before, as the length at the start has it.
  for (const file of [`glTF\x02\0\0\0\0\0\0\0${chunk(model())}${chunk(json)}`, `${binary}${chunk(model())}`])
    await expect(packModel('https://a.example/m', { fetchFn: async () => new Response(file) })).rejects.toThrow(
      'could not be read',
    )
  expect(new Set(asked)).toEqual(new Set(['https://a.example/m']))
})

test('parts of dead file hosts are looked for on the chain first', () => {
  setHosts({ ...outside, twetch: 'https://twetch.example' })
  const txid = 'Cd'.repeat(32)
  const low = txid.toLowerCase()
  const [first, second] = hosts.content.map((host) => `${host}/content/${low}`)
  const from = 'https://models.example/a/model.gltf'
  expect(modelPartCandidates(`b://${txid}`, from)).toEqual([first, second, `${hosts.files[0]}/${low}`])
  expect(modelPartCandidates(`https://media.bitcoinfiles.org/${txid}.bin`, from)).toEqual([
    first,
    second,
    `https://twetch.example/v1/media/${low}.bin?v=4&raw=1`,
    `https://media.bitcoinfiles.org/${txid}.bin`,
  ])
  expect(modelPartCandidates(' part.bin ', from)).toEqual(['https://models.example/a/part.bin'])
  // The last would tell a stranger who looks.
  for (const none of ['', 'data:,x', 'javascript:alert(1)', 'https://', 'https://tracker.example/for-ann.bin'])
    expect(modelPartCandidates(none, from)).toEqual([])
})

test('a buffer that is cut short is looked for elsewhere', async () => {
  const answers: Record<string, string> = {
    'https://a.example/m.gltf': model({ buffers: [{ uri: `b://${'cd'.repeat(32)}`, byteLength: 5 }] }),
    [`${hosts.content[0]}/content/${'cd'.repeat(32)}`]: 'cut',
    [`${hosts.content[1]}/content/${'cd'.repeat(32)}`]: 'whole',
  }
  const fetchFn: Request = async (url) => new Response(answers[url] ?? null, { status: answers[url] ? 200 : 404 })
  const packed = await packModel('https://a.example/m.gltf', { fetchFn })
  expect(atob(packed.split(',')[1] ?? '')).toContain(btoa('whole'))
})

test('pictures by their first bytes', () => {
  const of = (text: string) => sniffImageType(Uint8Array.from(text, (char) => char.charCodeAt(0)))
  expect(['\x89PNG', '\xff\xd8\xff', 'RIFF1234WEBP', '\xabKTX 20', 'RIFF1234WAVE', ''].map(of)).toEqual([
    'image/png',
    'image/jpeg',
    'image/webp',
    'image/ktx2',
    null,
    null,
  ])
})
