// The player's clan on the game's home screen, or the clans that they could join.
import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import { useReadAfter } from '#ui/use-read-after.ts'
import { type ClanForm, fetchClan, fetchClanOf, fetchClans } from './clans.ts'
import { ClansToJoin } from './clans-to-join.tsx'
import { OwnClan } from './own-clan.tsx'
import { useClanWork } from './use-clan-work.ts'

async function readClans(me: string) {
  const standing = await fetchClanOf(me)
  if (standing.clan) return { standing, clan: await fetchClan(standing.clan.id), clans: [] }
  return { standing, clan: null, clans: await fetchClans() }
}

/** How long after a change to read again, because the network may take a moment to count it. */
const AGAIN_MS = 2_500
/** How often to read again, because others may join the clan, or ask to, at any time. */
const EVERY_MS = 15_000

export function ClanPanel({ me }: { me: string }) {
  const read = useRead(me, readClans, { every: EVERY_MS })
  const [form, setForm] = useState<ClanForm | null>(null)
  const work = useClanWork(Boolean(read.data?.clan), () => setForm(null))
  useReadAfter('quenrix:clans', read.again, AGAIN_MS)

  return (
    <section>
      <h2>Your clan</h2>
      {read.data?.clan ? (
        <OwnClan me={me} work={work} form={form} setForm={setForm} clan={read.data.clan} />
      ) : read.data ? (
        <ClansToJoin work={work} form={form} setForm={setForm} standing={read.data.standing} clans={read.data.clans} />
      ) : (
        read.state === 'loading' && <Spinner label="Reading your clan…" />
      )}
      <ErrorLine text={work.error ?? read.error} />
      {read.state === 'failed' && (
        <Button kind="quiet" onClick={read.again}>
          Try again
        </Button>
      )}
      <p role="status">{work.said}</p>
    </section>
  )
}
