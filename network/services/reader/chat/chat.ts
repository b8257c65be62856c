// The chat: rooms for all, for two, for servers and groups.
import type { Routes } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { chatFileRoutes } from './files.ts'
import { keyRoutes } from './keys.ts'
import { messageRoutes } from './messages.ts'
import { chatPictureRoutes } from './pictures.ts'
import { serverRoutes } from './servers.ts'
import { settingsRoutes } from './settings.ts'

/** The first path that fits answers, so fixed paths come before those that begin with a room. */
export const chatRoutes = (world: World): Routes => ({
  ...chatFileRoutes(world),
  ...chatPictureRoutes(world),
  ...settingsRoutes(world),
  ...serverRoutes(world),
  ...keyRoutes(world),
  ...messageRoutes(world),
})
