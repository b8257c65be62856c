// The back ends of the apps: one file each, which brings its paths and its desk. A new one is a file and a row here.
import type { Routes } from '../../../service.ts'
import type { Ground, World } from '../../../world.ts'
import { ads } from './ads.ts'
import { assistant } from './assistant/assistant.ts'
import { casino } from './casino.ts'
import { city } from './city/city.ts'
import { clans } from './clans/clans.ts'
import { classifieds } from './classifieds.ts'
import { clicks } from './clicks.ts'
import { collections } from './collections.ts'
import { declare } from './declare.ts'
import { desktop } from './desktop.ts'
import { feed } from './feed/feed.ts'
import { founders } from './founders.ts'
import { halls } from './halls.ts'
import { land } from './land/land.ts'
import { market } from './market/market.ts'
import { maze } from './maze.ts'
import { mining } from './mining.ts'
import { nations } from './nations/nations.ts'
import { paint } from './paint.ts'
import { polls } from './polls/polls.ts'
import { predictions } from './predictions.ts'
import { ravid } from './ravid.ts'
import { ski } from './ski.ts'
import { sky } from './sky/sky.ts'
import { tables } from './tables.ts'
import { wiki } from './wiki.ts'
import { worlds } from './worlds/worlds.ts'

/** An app's back end at the reader. What the routes keep for themselves lives as long as the network. */
export interface AppService<Desk> {
  /** What tests set and look at: `network.apps.declare.…`. */
  desk(ground: Ground): Desk
  /** Its paths, under `/api/`. Background work has to stop when `closed` is aborted. */
  routes(world: World, desk: Desk, closed: AbortSignal): Routes
}

const APP_SERVICES = {
  ads,
  assistant,
  casino,
  city,
  clans,
  classifieds,
  clicks,
  collections,
  declare,
  desktop,
  feed,
  founders,
  halls,
  land,
  market,
  maze,
  mining,
  nations,
  paint,
  polls,
  predictions,
  ravid,
  ski,
  sky,
  tables,
  wiki,
  worlds,
}

type Services = typeof APP_SERVICES
export type AppDesks = {
  readonly [Name in keyof Services]: Services[Name] extends AppService<infer Desk> ? Desk : never
}

const services = Object.entries<AppService<unknown>>(APP_SERVICES)

export const newAppDesks = (ground: Ground): AppDesks =>
  Object.fromEntries(services.map(([name, service]) => [name, service.desk(ground)])) as AppDesks

export const appRoutes = (world: World, closed: AbortSignal): Routes =>
  Object.assign(
    {},
    ...services.map(([name, service]) => service.routes(world, world.apps[name as keyof AppDesks], closed)),
  )
