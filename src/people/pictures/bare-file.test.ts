/*
 * Checks through `filesOf`, which prepares the files of a site, that photos lose their place
 * there. The helpers build small PNG and WebP files around the same camera's notes, once with the
 * place and once with zeros.
 */
import { crc32 } from 'node:zlib'
import { expect, test } from 'vitest'
import { type Bytes, fromHex, joinBytes, utf8 } from '#common/bytes.ts'
import { filesOf } from '../sites/store/site-pack.ts'

/** "Turn this to the right. It was taken at 59° north." */
const NOTES =
  '4d4d002a000000080002011200030000000100060000882500040000000100000026000000000001000200050000000100000038000000000000003b00000001'
/**
 * The place is a fraction of eight bytes, 59 over 1. Zeros of the same length keep all offsets in
 * the notes right.
 */
const WITHOUT_PLACE = NOTES.replace('0000003b00000001', '0000000000000000')

const numberOf = (value: number): Bytes => fromHex(value.toString(16).padStart(8, '0'))

/**
 * The length counts only `said`, but the checksum covers the name too. The expected PNG therefore
 * also proves that the checksum was renewed.
 */
function part(name: string, said: Bytes): Bytes {
  const body = joinBytes(utf8(name), said)
  return joinBytes(numberOf(said.length), body, numberOf(crc32(body)))
}

const png = (notes: string, ...copies: Bytes[]): Bytes =>
  joinBytes(
    fromHex('89504e470d0a1a0a'),
    part('eXIf', fromHex(notes)),
    ...copies,
    part('tEXt', utf8('prompt\0a fox')),
    part('IEND', utf8('')),
    utf8('and more'),
  )
const webp = (notes: string): Bytes => joinBytes(utf8('RIFF\0\0\0\0WEBPEXIF'), fromHex(notes))

test('PNG and WebP photos on a site do not say where they were taken, but keep what their owner wrote', async () => {
  const copy = part('iTXt', utf8('XML:com.adobe.xmp\0<exif:GPSLatitude>59,20N'))
  const files = await filesOf([new File([png(NOTES, copy)], 'fox.png'), new File([webp(NOTES)], 'fox.webp')])
  expect([...files.values()]).toEqual([png(WITHOUT_PLACE), webp(WITHOUT_PLACE)])
})
