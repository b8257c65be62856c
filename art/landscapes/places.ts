// All places of the land, by the names of their pictures; scene.ts tells what a record may hold.
import { alpine } from './places/alpine.ts'
import { ice } from './places/ice.ts'
import { open } from './places/open.ts'
import { wet } from './places/wet.ts'
import { woods } from './places/woods.ts'

export const PLACES = { ...ice, ...woods, ...open, ...wet, ...alpine }
