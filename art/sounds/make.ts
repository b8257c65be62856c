// Makes the games' music and effects: node scripts/run.mjs art/sounds/make.ts [names]
// Without names it makes all of them, which takes some minutes. Needs Debian's ffmpeg, and flite for the spoken lines.
import { spawnSync } from 'node:child_process'
import { statSync } from 'node:fs'
import { effects, makeEffect } from './effects.ts'
import { faultOf } from './fault.ts'
import { mixTrack } from './mix.ts'
import type { Composition } from './score.ts'
import { RATE, type Sound } from './synth.ts'
import { tracks } from './tracks.ts'

const MOST_TRACK_BYTES = 450_000
/** These go into the app's script, the others are files of their own. */
const SHORT = ['hit', 'pickup', 'swing']

/** LAME writes into the file how many samples it added, so that players can cut them off and the loop closes. */
function encode(sides: readonly Sound[], file: string, settings: readonly string[]): number {
  const [first = new Float32Array()] = sides
  const samples = new Float32Array(first.length * sides.length)
  sides.forEach((side, which) => {
    side.forEach((value, i) => {
      samples[i * sides.length + which] = value
    })
  })
  const input = ['-f', 'f32le', '-ar', String(RATE), '-ac', String(sides.length), '-i', '-']
  const output = ['-c:a', 'libmp3lame', '-compression_level', '0', ...settings, file]
  const run = spawnSync('ffmpeg', ['-v', 'error', '-y', ...input, ...output], { input: Buffer.from(samples.buffer) })
  if (run.status !== 0) throw new Error(`ffmpeg failed on ${file}: ${run.error ?? run.stderr}`)
  return statSync(file).size
}

function writeTrack(name: string, track: Composition): number {
  const sides = mixTrack(track)
  refuse(name, faultOf(sides))
  const file = `public/maze/music/${name}.mp3`
  let rate = Math.floor((MOST_TRACK_BYTES * 8 * RATE) / 1000 / sides[0].length)
  let bytes = 0
  do bytes = encode(sides, file, ['-ar', '24000', '-cutoff', '10500', '-abr', '1', '-b:a', `${rate--}k`])
  while (bytes > MOST_TRACK_BYTES)
  return bytes
}

function writeEffect(name: string): number {
  const recipe = effects[name]
  if (!recipe) throw new Error(`There is no sound ${name}`)
  const sound = makeEffect(recipe)
  refuse(name, faultOf([sound, sound]))
  const place = SHORT.includes(name) ? 'src/games/sound/short' : 'public/maze/sounds'
  return encode([sound], `${place}/${name}.mp3`, ['-ar', '44100', '-b:a', '80k'])
}

function refuse(name: string, fault: string | null): void {
  if (fault) throw new Error(`${name} ${fault}`)
}

const wanted = process.argv.slice(2)
for (const name of wanted.length ? wanted : [...Object.keys(tracks), ...Object.keys(effects)]) {
  const track = tracks[name]
  console.log(`${name}: ${track ? writeTrack(name, track) : writeEffect(name)} bytes`)
}
