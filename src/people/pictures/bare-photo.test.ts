/*
 * Checks that photos lose the camera's notes on their way out, while everything that affects their
 * look stays. The files are built byte by byte from parts, so a test can compare the whole result.
 * The JPEG and the refused photo go through `uploadSponsored`, and the HEIC through `bareBytes`.
 */
import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { type Bytes, fromHex, joinBytes, toBase64, utf8 } from '#common/bytes.ts'
import { useRequest } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { uploadSponsored } from '../reader/community.ts'
import { bareBytes } from './shrink.ts'

/** A part of a JPEG: its mark, its length and what it says. */
function part(mark: string, ...said: Bytes[]): Bytes {
  // A JPEG part's length includes its own two bytes: one byte of content gives 3.
  const body = joinBytes(...said)
  return joinBytes(fromHex(`ff${mark}${(body.length + 2).toString(16).padStart(4, '0')}`), body)
}
const START = fromHex('ffd8')
const END = fromHex('ffd9')
const TURN = '011200030000000100060000'
/** "Turn this to the right. It was taken at 59° north." */
const NOTES = `4d4d002a000000080002${TURN}882500040000000100000026000000000001000200050000000100000038000000000000003b00000001`
/**
 * The colour profile and the tables must stay, or the picture would look different.
 */
const COLOURS = joinBytes(part('e2', utf8('ICC_PROFILE\0')), part('db', fromHex('00ff01')))
/** Has 0xff in every way in which it is not the end of the picture. */
const PICTURE = joinBytes(
  part('da', fromHex('01')),
  fromHex('12ff0034ffd056ffff00'),
  part('c4', END),
  part('da', fromHex('02')),
  fromHex('78'),
  END,
)

test('the photo of something for sale does not say where its seller lives, but looks the same', async () => {
  // Should lose the place three times: in the camera's notes, in their copy as text, and in the
  // film behind the end of the picture.
  const photo = joinBytes(
    START,
    part('e1', utf8('Exif\0\0'), fromHex(NOTES)),
    part('e1', utf8('http://ns.adobe.com/xap/1.0/\0<exif:GPSLatitude>59,20N')),
    COLOURS,
    PICTURE,
    utf8('a short film, taken at +59.3293+018.0686/'),
  )
  fakeFacade({ wallet: { signRecord: (record) => ({ ...record, pub: '', sig: '' }) } })
  const sent: unknown[] = []
  const putBack = useRequest(async (_, init) => {
    sent.push(JSON.parse(String(init?.body)).data)
    return Response.json({ ref: 'ab'.repeat(32) })
  })
  await uploadSponsored(new Blob([photo], { type: 'image/jpeg' })).finally(putBack)
  // The notes are written anew with a single entry, the turn, which keeps its value 6.
  const turned = part('e1', utf8('Exif\0\0'), fromHex(`4d4d002a000000080001${TURN}00000000`))
  expect(sent).toEqual([`data:image/jpeg;base64,${toBase64(joinBytes(START, turned, COLOURS, PICTURE))}`])
})

test('a HEIC photo that stays one does not say where it was taken, either', async () => {
  // "ftyp" stands at the fifth byte, which marks the file as one whose parts must not move. So the
  // place becomes zeros and the length stays.
  const photo = (notes: string) => joinBytes(fromHex('00000018'), utf8('ftypheic'), fromHex(notes), PICTURE)
  const bare = NOTES.replace('0000003b00000001', '0000000000000000')
  expect(await bareBytes(new Blob([photo(NOTES)]))).toEqual(photo(bare))
})

test('the photo of something for sale is refused if its buyers could not see it', async () => {
  // Stands for a browser that can't decode the picture.
  vi.stubGlobal('createImageBitmap', () => Promise.reject(new Error('unknown type')))
  const refused = expect(uploadSponsored(new Blob(['a photo'], { type: 'image/heic' }))).rejects
  await refused.toThrow('not a picture this device can read')
  vi.unstubAllGlobals()
})
