// The tracks that come with the app, with pictures of lands as their covers.
import { SOUNDTRACK, type SoundtrackItem } from '#games/sound/soundtrack.ts'
import type { PlayerItem } from '#ui/player/player-item.ts'

/**
 * Joins each track's key to the file name of its picture, without folder or ending: 'ost:descent'
 * becomes `./land/bog.jpg` below.
 */
const LANDS: Readonly<Record<SoundtrackItem['key'], string>> = {
  'ost:genesis': 'highland-frozen-sea',
  'ost:descent': 'bog',
  'ost:the-deep': 'seabed',
  'ost:frostbite': 'ice-field',
  'ost:canopy': 'cloud-forest',
  'ost:dust': 'dune-sea',
  'ost:magma': 'badlands',
  'ost:summit': 'glacial-peak',
  'ost:monument': 'savanna',
  'ost:spotted': 'frozen-marsh',
}

/**
 * Built once, when the module loads, in the order of the soundtrack. Each track has a single
 * address and a single cover.
 */
export const TRACKS: readonly PlayerItem[] = SOUNDTRACK.map(({ key, name, by, file, seconds }) => ({
  key,
  name,
  by,
  seconds,
  kind: 'audio',
  urls: [file],
  contentType: 'audio/mpeg',
  cover: [`./land/${LANDS[key]}.jpg`],
}))
