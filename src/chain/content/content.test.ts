/*
 * Checks how an inscription is followed to its picture and how a glTF model is packed into one
 * `data:` address, mostly against a local test network that is opened once and shared by the
 * tests. Helpers build small files byte by byte, put them on that network or hand them over
 * through a `fetchFn`, and the tests then look at the address, the packed model or the error. Each
 * test starts with the network's hosts and without leftover faults, so tests may change both. Many
 * numbers sit close to the limits in the modules under test and have to move with them.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { fromBase64, fromHex, fromUtf8, joinBytes, toBase64, utf8 } from '#common/bytes.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import type { Request } from '#common/request.ts'
import { inscribe, storeFile } from '../../../network/assets.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { extractInnerReference } from './inner-reference.ts'
import { modelPartCandidates } from './model-parts.ts'
import { checkModel, packModel } from './models.ts'
import { pixelsIn, sniffImageType } from './picture-size.ts'
import { resolveContent } from './resolve.ts'

/**
 * Copied while the file loads, before `setHosts` is first called, so it keeps the hosts from
 * outside the test network.
 */
const outside = { ...hosts }
let network: Network
beforeAll(async () => {
  network = await openNetwork()
})
// Puts the network's hosts back before each test, because one test below sets hosts of its own.
beforeEach(() => setHosts(network.hosts))
afterEach(() => {
  // Clears the faults even after a test that failed halfway. A test that breaks a service with
  // another name must add it here, or the fault stays for the tests after it.
  for (const name of ['content', 'ordinals', 'old-files']) network.fault(name, null)
})
afterAll(() => network.close())

const owner = '1BgGZ9tcN4rm9KBzDn7KprQz87SZ26SAMH'
const ink = (contentType: string, body: string | Uint8Array) => inscribe(network.main, owner, { contentType, body })
/**
 * The first four bytes of a PNG and three arbitrary ones: enough to recognise the type, but too
 * short to hold a size.
 */
const png = Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 1, 2, 3)

/** A picture behind this many pages, each of which only points at the next. */
function wrapped(times: number): { picture: string; reference: string } {
  const picture = ink('image/png', png)
  let reference = picture
  // Built from the inside out, because a page needs the outpoint of the piece that it shows. With
  // `times` at 0, the reference is the picture itself.
  for (let i = 0; i < times; i++) reference = ink('text/html', `<p>${i}</p><img alt="" src="/content/${reference}">`)
  return { picture, reference }
}

// Three pages are the most that are followed to a picture. With a fourth, the result is "unknown"
// without an address, although `hops` still counts 4.
test.each([
  [0, 'image', 0],
  [1, 'image', 1],
  [3, 'image', 3],
  [4, 'unknown', 4],
])('a picture behind %i pages that only point at it is found as: %s', async (times, kind, hops) => {
  const { picture, reference } = wrapped(times)
  const shown = kind === 'image'
  expect(await resolveContent(reference)).toEqual({
    url: shown ? `${hosts.content[0]}/content/${picture}` : null,
    contentType: shown ? 'image/png' : null,
    hops,
    kind,
  })
})

test('a small drawing is followed to the picture that it shows, and a large one counts as a picture itself', async () => {
  const { picture } = wrapped(0)
  const drawing = (more: string) => `<svg xmlns:xlink="x"><image xlink:href='/content/${picture}'/>${more}</svg>`
  const small = ink('image/svg+xml', drawing(''))
  // The 20,000 spaces change only the length. The drawing still names the picture, so its size
  // alone decides that it is not followed.
  const large = ink('image/svg+xml', drawing(' '.repeat(20_000)))
  expect(await resolveContent(small)).toMatchObject({ hops: 1, contentType: 'image/png' })
  expect(await resolveContent(large)).toMatchObject({ hops: 0, contentType: 'image/svg+xml' })
  // A small drawing that points at nothing counts as the picture, with no hops.
  expect(await resolveContent(ink('image/svg+xml', '<svg/>'))).toMatchObject({ hops: 0, kind: 'image' })
})

test('the next server is asked when one is down, and files of the B protocol are found as well', async () => {
  const piece = ink('image/png', png)
  network.fault('content', { drop: true })
  expect((await resolveContent(piece)).url).toBe(`${hosts.content[1]}/content/${piece}`)
  // The fault on "content" is still in place, so now two servers fail and the answer has to come
  // from the third.
  network.fault('ordinals', { refuse: { status: 503 } })
  const file = storeFile(network.main, 'image/png', png)
  expect((await resolveContent(file)).url).toBe(`${hosts.content[2]}/content/${file}`)
  // The form is right for a txid, but nothing is stored there. The next line tries a path that is
  // no reference at all, which must not turn into an address.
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
])('%s points at %s', (text, reference) => expect(extractInnerReference(text)).toBe(reference))

/**
 * Merges only the top level: if two parts both have `nodes`, the later list replaces the earlier
 * one.
 */
const model = (...parts: Readonly<Record<string, readonly object[]>>[]) =>
  JSON.stringify(Object.assign({ asset: { version: '2.0' } }, ...parts))
const urlOf = (outpoint: string) => `${hosts.content[0]}/content/${outpoint}`

test('a model is packed with the parts that it keeps elsewhere', async () => {
  const geometry = storeFile(network.main, 'application/octet-stream', utf8('geometry'))
  const texture = storeFile(network.main, 'application/octet-stream', png)
  // A buffer that is already inside the model. It must come out of the packing unchanged.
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
  // The texture was stored as `application/octet-stream`, but it has to be packed as `image/png`.
  expect(JSON.parse(fromUtf8(fromBase64(packed)))).toMatchObject({
    buffers: [{ uri: `data:application/octet-stream;base64,${toBase64(utf8('geometry'))}` }, inside],
    images: [{ uri: `data:image/png;base64,${toBase64(png)}` }],
  })
  // The limit counts bytes before they become base64: the model's own file, 8 bytes of geometry
  // and 7 of texture. Exactly that many pass, and one fewer allowed is refused.
  const size = (await (await fetch(url)).arrayBuffer()).byteLength + 'geometry'.length + png.length
  await expect(packModel(url, { maxBytes: size })).resolves.toContain('data:')
  await expect(packModel(url, { maxBytes: size - 1 })).rejects.toThrow('That model is too large to show.')
})

/** The start of a PNG that says it has this many pixels on each side. */
const pngOf = (side: number) => {
  // A PNG has its width at byte 16 and its height at byte 20, highest byte first, so 24 bytes are
  // enough to state a size.
  const bytes = new Uint8Array(24)
  bytes.set(utf8('PNG'), 1)
  bytes[0] = 0x89
  new DataView(bytes.buffer).setUint32(16, side)
  new DataView(bytes.buffer).setUint32(20, side)
  return bytes
}
/**
 * Both textures use the same picture without a sampler, so its pixels count once. With a side of
 * 8,192 that is 67 million, below the limit of about 100 million; counted twice, it would be
 * above.
 */
const textured = (side: number, fragment = '') => ({
  images: [{ uri: `data:image/png;base64,${toBase64(pngOf(side))}${fragment}` }],
  textures: [{ source: 0 }, { source: 0 }],
})
/**
 * The buffer view marks these points as held in the file, so they weigh only when drawn. One part
 * costs 1,000 + 30,000 = 31,000. `INSTANCES` uses the same accessor for its places, which makes
 * 30,000 × 31,000 = 930 million.
 */
const POINTS = [{ count: 30_000, bufferView: 0 }]
const PART = { attributes: { POSITION: 0 } }
const INSTANCES = { EXT_mesh_gpu_instancing: { attributes: { TRANSLATION: 0 } } }

// Every row exceeds a limit in its own way. The count of -1e9 is read as 0, so it cannot cancel
// the billion. A thousand nodes cost 1,000 × (31,000 + 1,000) = 32 million. A thousand shapes cost
// 30,000 × 1,001 points. Empty nodes cost 1,000 each, so 100,000 of them make 100 million. A side
// of 16,000 gives 256 million pixels.
test.each([
  ['points that it does not hold', { accessors: [{ count: 1e9, type: 'VEC3' }, { count: -1e9 }] }],
  [
    'one thing a thousand times',
    { accessors: POINTS, meshes: [{ primitives: [PART] }], nodes: Array(1e3).fill({ mesh: 0 }) },
  ],
  [
    'one thing at many places',
    { accessors: POINTS, meshes: [{ primitives: [PART] }], nodes: [{ mesh: 0, extensions: INSTANCES }] },
  ],
  [
    'a thing of many shapes',
    { accessors: POINTS, meshes: [{ primitives: [{ ...PART, targets: Array(1e3).fill({}) }] }], nodes: [{ mesh: 0 }] },
  ],
  ['a hundred thousand empty parts', { nodes: Array(1e5).fill({}) }],
  ['a picture that fills the memory', textured(16_000)],
  ['a picture whose address ends with something that browsers ignore', textured(16_000, '#tea')],
])('a small model with %s is not shown', async (_, parts) => {
  const url = urlOf(ink('model/gltf+json', model(parts)))
  await expect(packModel(url)).rejects.toThrow('That model is too large to show.')
})

/**
 * A model that claims to have three points. `start` is the start of its Draco mesh in hex, without the word "DRACO".
 */
const packed = (start: string) => ({
  buffers: [{ uri: `data:;base64,${toBase64(fromHex(`445241434f${start}`))}` }],
  bufferViews: [{ buffer: 0, byteLength: 99 }],
  accessors: [{ count: 3, bufferView: 0 }],
  meshes: [{ primitives: [{ ...PART, extensions: { KHR_draco_mesh_compression: { bufferView: 0 } } }] }],
  nodes: [{ mesh: 0 }],
})

// Numbers have seven bits per byte, lowest first: `808040` is 64 × 16,384 = 1,048,576 points, and
// `80ade204` is 10,000,000 triangles. Where the eighth byte after "DRACO" starts the sizes of the
// one-after-the-other method, triangles come before points; the other method has points first. The
// last row repeats the sizes of the first, but its flag for notes makes the size unreadable, which
// counts as infinite.
test.each([
  ['a million points and two million triangles', '02020101000002808040' + '82e07f' + '0082e07f', true],
  ['four million points and eight million triangles', '02020101000002' + '80808002' + '82c0ff03' + '00', false],
  ['one triangle, one after the other', '020201000000' + '01' + '03' + '010001020101', true],
  ['ten million triangles, one after the other', '020201000000' + '80ade204' + '03' + '0100010200', false],
  ['notes before its size', '020201010080' + '02' + '808040' + '82e07f' + '00', false],
])('a packed mesh counts with its unpacked size, whatever the model says: %s', async (_, start, isShown) => {
  const packing = packModel(urlOf(ink('model/gltf+json', model(packed(start)))))
  // The accessor claims 3 points, but the larger of the claimed and the unpacked size counts.
  await (isShown ? expect(packing).resolves.toContain('data:') : expect(packing).rejects.toThrow('too large'))
})

const smooth = { attributes: { POSITION: 0, NORMAL: 1, TEXCOORD_0: 2 }, indices: 3 }
/** Other shapes of a face. Each stores only the few points that move. */
const shapes = Array.from({ length: 114 }, () => ({ count: 8_000, sparse: {} }))

// The first model costs 1 million points + 6 million corners + 2,000 = 7,002,000 of 10 million.
// The statue has 9 million points without buffer views; these are compared with the drawn points,
// not added to them, or it would fail. The face costs 9 × (1,000 + 8,000 × 58 + 4,000) =
// 4,221,000, and its 201 nodes add 201,000.
test.each([
  [
    // Two million triangles, and a million points with normals and texture coordinates.
    'as large as models may be',
    {
      accessors: [1e6, 1e6, 1e6, 6e6].map((count, bufferView) => ({ count, bufferView })),
      meshes: [{ primitives: [smooth] }],
      nodes: [{ mesh: 0 }],
      ...textured(8_192),
    },
  ],
  [
    // In a packed model, the points have no buffer view of their own.
    'of a scanned statue, packed',
    {
      accessors: [1e6, 1e6, 1e6, 6e6].map((count) => ({ count })),
      meshes: [{ primitives: [smooth] }],
      nodes: [{ mesh: 0 }],
    },
  ],
  [
    'of somebody whose face has nine parts and 57 shapes',
    {
      accessors: [...[8e3, 8e3, 8e3, 4e3].map((count, bufferView) => ({ count, bufferView })), ...shapes],
      meshes: [{ primitives: Array(9).fill({ ...smooth, targets: Array(57).fill({ POSITION: 4 }) }) }],
      nodes: [{ mesh: 0 }, ...Array(200).fill({})],
      ...textured(4_096),
    },
  ],
])('a model %s is shown', async (_, parts) => {
  await expect(packModel(urlOf(ink('model/gltf+json', model(parts))))).resolves.toContain('data:')
})

/** A part of a binary model. */
function chunkOf(type: string, bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const head = new Uint8Array(8)
  // The length comes lowest byte first and leaves out the 8 bytes of the head.
  new DataView(head.buffer).setUint32(0, bytes.length, true)
  head.set(utf8(type), 4)
  return joinBytes(head, bytes)
}

test('the pictures inside a binary model count towards its size', async () => {
  const described = model({
    buffers: [{}],
    bufferViews: [{ buffer: 0, byteOffset: 4, byteLength: 24 }],
    images: [{ bufferView: 0 }],
    textures: [{ source: 0 }],
  })
  const pack = (...parts: Uint8Array<ArrayBuffer>[]) => {
    // The head of the file has 12 bytes. Its last four, the length of the whole file, are zero
    // here, and the model is still read.
    const file = joinBytes(utf8('glTF\x02\0\0\0\0\0\0\0'), chunkOf('JSON', utf8(described)), ...parts)
    return packModel('https://a.example/m', { fetchFn: async () => new Response(file) })
  }
  // The four empty bytes match the `byteOffset` of 4 above. A reader that ignored the offset would
  // find no PNG and count no pixels.
  const inside = (side: number) => chunkOf('BIN\0', joinBytes(new Uint8Array(4), pngOf(side)))
  await expect(pack(inside(4_096))).resolves.toContain('data:')
  await expect(pack(inside(16_000))).rejects.toThrow('too large')
  // A second binary chunk makes the file unreadable, and this is the error even though the first
  // picture is too large.
  await expect(pack(inside(16_000), inside(1))).rejects.toThrow('could not be read')
})

test('pictures that a binary model keeps on a file server are packed with it, and count towards its size', async () => {
  const pack = (side: number) => {
    const picture = `${hosts.files[0]}/picture`
    // The buffer without a `uri` stands for the binary chunk of the same file.
    const described = model({ buffers: [{}], images: [{ uri: picture }], textures: [{ source: 0 }] })
    const chunks = [chunkOf('JSON', utf8(described)), chunkOf('BIN\0', utf8('inside'))]
    const file = joinBytes(utf8('glTF\x02\0\0\0\0\0\0\0'), ...chunks)
    const fetchFn: Request = async (url) => new Response(url === picture ? pngOf(side) : file)
    return packModel('https://a.example/m', { fetchFn })
  }
  const packed = atob((await pack(4_096)).split(',')[1] ?? '')
  // Only the outer base64 was undone, so both the binary chunk and the picture must appear as
  // base64 within the packed model.
  expect([packed.includes(btoa('inside')), packed.includes(toBase64(pngOf(4_096)))]).toEqual([true, true])
  await expect(pack(16_000)).rejects.toThrow('too large')
})

test('if the host of a model’s parts does not answer, the error names that host', async () => {
  network.fault('old-files', { drop: true })
  const part = `${hosts.files[1]}/part.bin`
  const url = urlOf(ink('model/gltf+json', model({ buffers: [{ uri: part, byteLength: 9 }] })))
  const { host } = new URL(part)
  expect(await checkModel(url)).toMatchObject({ loadable: false, missingHosts: [host] })
  await expect(packModel(url)).rejects.toThrow(`This model's parts are kept on ${host}, which is not answering`)
  network.fault('old-files', null)
  // The host answers again, but `part.bin` was never stored there, so the model still cannot be
  // loaded.
  expect((await checkModel(url)).loadable).toBe(false)
})

test('binary models are packed unchanged, and files that are not models are refused', async () => {
  // 17 bytes, of which the first four mark a binary model. That explains the limit of 16 below:
  // one byte too few.
  const binary = urlOf(ink('model/gltf-binary', 'glTF and the rest'))
  expect(await checkModel(binary)).toEqual({ loadable: true, missingHosts: [], reason: null })
  expect(await packModel(binary)).toBe(`data:model/gltf-binary;base64,${btoa('glTF and the rest')}`)
  await expect(packModel(binary, { maxBytes: 16 })).rejects.toThrow('too large')
  const text = urlOf(ink('text/plain', 'no model'))
  expect(await checkModel(text)).toMatchObject({ loadable: false, reason: 'The model file could not be read.' })
  await expect(packModel(urlOf('ab'.repeat(32)))).rejects.toThrow('The model could not be downloaded (404).')
})

test('a model that somebody sent cannot make the app ask the sender’s own server', async () => {
  const asked: string[] = []
  const json = model({ images: [{ uri: 'https://tracker.example/for-ann.png' }] })
  // The length is written as a single character, so a text must stay below 128 characters: in
  // UTF-8 a higher code takes two bytes and would shift the rest. The longest model here has 84.
  const chunk = (text: string) => `${String.fromCharCode(text.length)}\0\0\0JSON${text}`
  const binary = `glTF\x02\0\0\0\0\0\0\0${chunk(json)}`
  for (const file of [json, binary]) {
    const fetchFn: Request = async (url) => {
      // Notes the address before answering, so that a request counts even if its answer is not
      // used.
      asked.push(url)
      return new Response(file)
    }
    await expect(packModel('https://a.example/m', { fetchFn })).rejects.toThrow('kept on tracker.example.')
  }
  // A file with two descriptions: which one the viewer reads depends on the length that the file gives at its start.
  for (const file of [`glTF\x02\0\0\0\0\0\0\0${chunk(model())}${chunk(json)}`, `${binary}${chunk(model())}`])
    await expect(packModel('https://a.example/m', { fetchFn: async () => new Response(file) })).rejects.toThrow(
      'could not be read',
    )
  // Checked after both loops, so it covers the files with two descriptions as well. A set is used
  // because the model's own address is asked once or more for each file.
  expect(new Set(asked)).toEqual(new Set(['https://a.example/m']))
})

test('parts of dead file hosts are looked for on the chain first', () => {
  // `beforeEach` undoes this before the next test.
  setHosts({ ...outside, twetch: 'https://twetch.example' })
  // Mixed case, to show that addresses built from the txid use small letters while the original
  // address, tried last, keeps its spelling.
  const txid = 'Cd'.repeat(32)
  const low = txid.toLowerCase()
  // The lists below are compared as a whole, so they hold only as long as `outside` names exactly
  // two content hosts.
  const [first, second] = hosts.content.map((host) => `${host}/content/${low}`)
  const from = 'https://models.example/a/model.gltf'
  expect(modelPartCandidates(`b://${txid}`, from)).toEqual([first, second, `${hosts.files[0]}/${low}`])
  expect(modelPartCandidates(`https://media.bitcoinfiles.org/${txid}.bin`, from)).toEqual([
    first,
    second,
    `https://twetch.example/v1/media/${low}.bin?v=4&raw=1`,
    `https://media.bitcoinfiles.org/${txid}.bin`,
  ])
  // Spaces around the name are dropped, and the rest is read relative to the model's address.
  expect(modelPartCandidates(' part.bin ', from)).toEqual(['https://models.example/a/part.bin'])
  // A request to the last address would show a stranger that somebody is looking at the model.
  for (const none of ['', 'data:,x', 'javascript:alert(1)', 'https://', 'https://tracker.example/for-ann.bin'])
    expect(modelPartCandidates(none, from)).toEqual([])
})

test('a part of a model that arrives cut short is fetched from another server', async () => {
  // The first server answers with status 200 but sends 3 bytes where `byteLength` asks for 5. Only
  // the length shows that the part is incomplete.
  const answers: Record<string, string> = {
    'https://a.example/m.gltf': model({ buffers: [{ uri: `b://${'cd'.repeat(32)}`, byteLength: 5 }] }),
    [`${hosts.content[0]}/content/${'cd'.repeat(32)}`]: 'cut',
    [`${hosts.content[1]}/content/${'cd'.repeat(32)}`]: 'whole',
  }
  const fetchFn: Request = async (url) => new Response(answers[url] ?? null, { status: answers[url] ? 200 : 404 })
  const packed = await packModel('https://a.example/m.gltf', { fetchFn })
  expect(atob(packed.split(',')[1] ?? '')).toContain(btoa('whole'))
})

test('the type of a picture is known from its first bytes', () => {
  // Turns each character into one byte. UTF-8 would make two bytes of `\x89` or `\xff` and spoil
  // the marks.
  const of = (text: string) => sniffImageType(Uint8Array.from(text, (char) => char.charCodeAt(0)))
  // WebP and WAVE files both start with "RIFF", so the name from byte 8 on has to decide.
  expect(['\x89PNG', '\xff\xd8\xff', 'RIFF1234WEBP', '\xabKTX 20', 'RIFF1234WAVE', ''].map(of)).toEqual([
    'image/png',
    'image/jpeg',
    'image/webp',
    'image/ktx2',
    null,
    null,
  ])
})

// Every picture is 3 by 5. The second GIF claims 1 by 1, but its frame starts at (1, 2) and
// measures 2 by 3, so it reaches 3 by 5; the commas in its extension must not be taken for the
// start of a frame. The JPEG has a marker without a length and a filler byte before its size. The
// last two WebP forms store each side less one.
test.each([
  ['a GIF', 'GIF89a\x03\0\x05\0\0\0\0,\0\0\0\0\x01\0\x01\0'],
  [
    'a GIF that claims to be smaller than its frame',
    'GIF89a\x01\0\x01\0\x80\0\0rgbrgb!\xf9\x02,,\0,\x01\0\x02\0\x02\0\x03\0',
  ],
  ['a JPEG', '\xff\xd8\xff\xe0\0\x04ab\xff\xd0\xff\xff\xc2\0\x11\x08\0\x05\0\x03'],
  ['a WebP', 'RIFF0000WEBPVP8 0000000\x9d\x01\x2a\x03\0\x05\0'],
  ['a WebP without loss', 'RIFF0000WEBPVP8L0000\x2f\x02\0\x01\0'],
  ['a WebP of several parts', 'RIFF0000WEBPVP8X00000000\x02\0\0\x04\0\0'],
  ['an AVIF', '0000ftypavif0000ispe\0\0\0\0\0\0\0\x03\0\0\0\x05ispe'],
])('the size of %s is read from its first bytes', (_, text) => {
  const bytes = Uint8Array.from(text, (char) => char.charCodeAt(0))
  // Eight bytes are too few for a size in any of these formats, and the answer is then 0 instead
  // of an error.
  expect([pixelsIn(bytes), pixelsIn(bytes.subarray(0, 8))]).toEqual([15, 0])
})
