import { every } from '#common/clock.ts'
import type { Hosts } from '#common/hosts.ts'
import { appPages } from './app-pages.ts'
import { controlRoutes } from './control.ts'
import { ABSENT, hostsAt } from './hosts-at.ts'
import { type Answer, listen } from './http.ts'
import { allowPages, answerer, type Faults, withFaults } from './service.ts'
import { SERVICES } from './services.ts'
import { type Sockets, takeSockets } from './sockets.ts'
import { newWorld, type World } from './world.ts'

interface NetworkOptions {
  /** The folder of the built app, if the app is to be served, too. Its pages wait until it is built. */
  app?: string | Promise<string>
  /** The first port to try; if it is taken, the next free one is used. Without it, any free ports are used. */
  port?: number
  host?: string
  /** How many empty blocks lie between the chain's first two: the land has a district for each. */
  emptyBlocks?: number
  /** Milliseconds between blocks. Without it blocks come only from `main.mine()` and `test.mine()`. */
  mineEvery?: number
}

export interface Network extends World {
  /** For `setHosts`: where each service is. */
  hosts: Partial<Hosts>
  /** The address of the control page. Its paths do what this object does. */
  control: string
  /** The address of the app, or an empty text when it was not asked for. */
  app: string
  /** Makes trouble at one address of a service (`explorer`, `fallback-reader`, …); null ends it. */
  fault: (name: string, faults: Faults | null) => void
  close: () => Promise<void>
}

/** Starts a separate network: a fresh chain, with every service in front of it. */
export async function openNetwork(options: NetworkOptions = {}): Promise<Network> {
  const { host, port = 0 } = options
  const world = newWorld(options)
  const closed = new AbortController()
  const names = new Map<string, ReturnType<typeof answerer>>()
  const sockets = new Map<string, Sockets>()
  for (const service of SERVICES) {
    const answer = answerer(service.routes(world, closed.signal))
    for (const name of service.names) names.set(name, answer)
    for (const name of service.names) sockets.set(name, service.sockets?.(world) ?? {})
  }
  const faults = new Map<string, Faults>()
  const fault = (name: string, trouble: Faults | null) => {
    if (!names.has(name)) throw new RangeError(`No service is called "${name}".`)
    if (trouble) faults.set(name, { ...trouble })
    else faults.delete(name)
  }
  const control = answerer(controlRoutes({ world, names: [...names.keys()], faults, fault }))

  const answer: Answer = async (request) => {
    const { pathname } = new URL(request.url)
    const [, name = ''] = pathname.split('/')
    if (name === ABSENT) return allowPages(request, new Response('Nobody plays this service yet.', { status: 503 }))
    const service = names.get(name)
    if (!service) return control(request, pathname, {})
    if (request.method === 'OPTIONS') return allowPages(request, new Response(null, { status: 204 }))
    const trouble = takeFaults(faults, name, request.url)
    const response = await withFaults(trouble, () => service(request, pathname.slice(name.length + 1), trouble))
    return response && allowPages(request, response)
  }

  const services = await listen(answer, port && port + 1, host)
  const closeSockets = takeSockets(services.server, (path) => {
    const [, name = ''] = path.split('/')
    const open = sockets.get(name)?.[path.slice(name.length + 1)]
    const trouble = takeFaults(faults, name, path)
    return open && !trouble.drop ? (socket) => open(socket, trouble) : null
  })
  const hostsSeenFrom = (hostname: string) => hostsAt(`http://${hostname}:${services.port}`, SERVICES)
  const page = options.app ? await listen(appPages(options.app, hostsSeenFrom), port, host) : null
  const stopMining = options.mineEvery
    ? every(options.mineEvery, () => {
        world.main.mine()
        world.test.mine()
      })
    : () => {}

  return {
    ...world,
    hosts: hostsSeenFrom('127.0.0.1'),
    control: `http://127.0.0.1:${services.port}/`,
    app: page ? `http://127.0.0.1:${page.port}/` : '',
    fault,
    close: async () => {
      closed.abort()
      stopMining()
      closeSockets()
      await Promise.all([services.close(), page?.close()])
    },
  }
}

/** The faults that hit this call. If they only last for some calls, this one is counted. */
function takeFaults(faults: Map<string, Faults>, name: string, url: string): Faults {
  const trouble = faults.get(name)
  if (!trouble || (trouble.only && !url.includes(trouble.only))) return {}
  if (trouble.times !== undefined && --trouble.times <= 0) faults.delete(name)
  return trouble
}
