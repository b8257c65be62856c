// A page has no DNS of its own: it asks a resolver that answers over HTTPS.
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'

export interface SrvRecord {
  name: string
  port?: number
  priority?: number
}

/** The number of SRV among the types of DNS records. */
const SRV = 33

/** The address that answers which SRV records a name has. */
export const srvQuestion = (name: string): string => `${hosts.dns}/resolve?name=${encodeURIComponent(name)}&type=SRV`

/** The records in the answer: in "10 5 443 cloud.example.", 10 is the priority (lowest first) and 443 the port. */
export function srvRecordsIn(answer: unknown): SrvRecord[] {
  const records = pick(answer, 'Answer')
  return (Array.isArray(records) ? records : []).flatMap((record: unknown) => {
    const [, priority, port, name] = /^(\d+) \d+ (\d+) (\S+)$/.exec(String(pick(record, 'data'))) ?? []
    return pick(record, 'type') === SRV && name ? [{ name, port: Number(port), priority: Number(priority) }] : []
  })
}
