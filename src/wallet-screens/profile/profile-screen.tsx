import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { readProfile } from './profile-data.ts'
import { ProfileEditor } from './profile-editor.tsx'
import { useSignerTurn } from './signed-as.ts'

/** The screen to edit the user's profile, which others see next to the user's posts. */
export default function ProfileScreen() {
  const read = useRead(useSignerTurn(), async () => {
    const { address } = await window.quenrix.wallet.identityAddress()
    return { address, data: await readProfile(address) }
  })
  return (
    <ReadView read={read} loading="Reading your profile…" empty="">
      {({ address, data }) => <ProfileEditor key={address} address={address} data={data} />}
    </ReadView>
  )
}
