import { type Hosts, hosts } from '#common/hosts.ts'
import type { Service } from './service.ts'

/** The path for services that nobody plays yet. It answers 503, so that nothing leaves this machine. */
export const ABSENT = 'absent'

/** Where the app finds every service, on a network whose addresses begin with `origin` (http://127.0.0.1:4701). */
export function hostsAt(origin: string, services: readonly Service[]): Partial<Hosts> {
  const toAbsent = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map(toAbsent)
    if (typeof value !== 'string') return value
    return value.replace(/^(http|ws)s?:\/\/[^/]+/, (_, scheme) => `${origin.replace('http', scheme)}/${ABSENT}`)
  }
  const absent = Object.entries(hosts).map(([name, value]) => [name, toAbsent(value)])
  const at = (name: string) => `${origin}/${name}`
  const given = services.map((service) => service.hosts(at))
  const played = Object.assign({}, ...given.map((service) => service.played))
  return Object.assign(Object.fromEntries(absent), ...given, { played })
}
