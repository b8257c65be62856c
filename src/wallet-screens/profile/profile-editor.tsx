/*
 * Lets the user edit their profile and saves it as one signed record. Edits gather in local state,
 * and the save button only notes that a save is wanted; an effect starts it once no picture is
 * being prepared. The save writes new pictures on chain first, because the record has to name
 * them, then signs and posts the record, and finally has a Derev checked if the record names one.
 * Saving and minting both run through `work`, which keeps the progress text and the final notice.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { pause } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import { postSponsored } from '#people/reader/sponsor.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field, Select, TextBox } from '#ui/controls/field.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Notice } from '#ui/notice.tsx'
import { useFaces } from '#ui/people/use-people.ts'
import { WebAccountsPanel } from '../web-account/web-accounts-panel.tsx'
import { FlagClaim } from './flag-claim.tsx'
import { inscribeProfilePicture, mintNumber, type PictureUse } from './house-writes.ts'
import type { PreparedPicture } from './picture-file.ts'
import { PicturePicker, type WornPicture } from './picture-picker.tsx'
import styles from './profile.module.css'
import { COUNTRY_FLAG, checkNftFace, type ProfileData, readFlags, type SavedProfile } from './profile-data.ts'
import { profileRecord, savedFaceText } from './profile-record.ts'
import { signAs } from './signed-as.ts'

/**
 * `checkNftFace` waits between its five tries, so four pauses of 2.5 seconds add up to at most 10
 * seconds besides the requests.
 */
const RECHECK_MS = 2500

interface ProfileEditorProps {
  address: string
  data: ProfileData
}

export function ProfileEditor({ address, data }: ProfileEditorProps) {
  // `data` only supplies the starting values. If the prop changes while the editor stays mounted,
  // the fields keep what they have.
  const [profile, setProfile] = useState(data.saved)
  const [numbers, setNumbers] = useState(data.numbers)
  const [flags, setFlags] = useState(data.flags)
  // An entry here is a picture that is not on chain yet; `write` removes it once it is.
  const [files, setFiles] = useState<Partial<Record<PictureUse, PreparedPicture>>>({})
  const [face, setFace] = useState(data.face)
  // Null when idle, otherwise the progress text that the save button shows.
  const [working, setWorking] = useState<string | null>(null)
  const [notice, setNotice] = useState<{ text: string; good: boolean } | null>(null)
  /** How many picture files are still being prepared. */
  const [preparing, setPreparing] = useState(0)
  /** Whether the user has pressed "Save profile", but a picture is still being prepared. */
  const [saveWaits, setSaveWaits] = useState(false)
  const handle = useFaces()?.get(address)?.h
  const change = (fields: Partial<SavedProfile>) => setProfile((old) => ({ ...old, ...fields }))

  // Frames a task with its progress text and its result. An error becomes a bad notice and goes no
  // further, so the last line always frees the buttons again. The task may replace the progress
  // text as it moves on.
  const work = async (first: string, task: () => Promise<{ text: string; good: boolean }>) => {
    setNotice(null)
    setWorking(first)
    try {
      setNotice(await task())
    } catch (error) {
      setNotice({ text: messageOf(error), good: false })
    }
    setWorking(null)
  }

  /**
   * Writes a newly chosen picture on chain, and returns its reference. A second save does not write it again. Without a
   * new picture, returns `reference`.
   */
  const write = async (use: PictureUse, reference: string | null): Promise<string | null> => {
    const file = files[use]
    if (!file) return reference
    const what = use === 'avatar' ? 'picture' : 'banner'
    setWorking(`the house is writing your ${what}…`)
    const written = await inscribeProfilePicture(address, file, use, () =>
      setWorking(`your wallet is writing your ${what} (bigger than the house writes)…`),
    )
    // Stored right after the write, before the record is signed. If signing or posting then fails,
    // the next save finds the reference and no file, and does not write the picture a second time.
    change(use === 'avatar' ? { pfp: written } : { banner: written })
    setFiles((old) => ({ ...old, [use]: undefined }))
    return written
  }

  const save = () =>
    work('saving…', async () => {
      // A newly uploaded picture is not the collectible, so the record must not claim one.
      const nft = files.avatar ? null : (face?.nft ?? null)
      // The pictures are written one after the other, the profile picture first.
      const written = { pfp: await write('avatar', profile.pfp), banner: await write('banner', profile.banner) }
      // `profile` is still the value from the render in which the save began, so the new
      // references have to be laid over it here.
      const record = profileRecord({ profile: { ...profile, ...written }, numbers, holder: data.holder, nft })
      setWorking('signing…')
      const txid = await postSponsored('profile', await signAs(address, record))
      // Asks the record and not `nft`, because `profileRecord` leaves the collectible out when
      // there is no picture.
      if (!record.nft) {
        setFace(null)
        return { text: `Saved · ${txid.slice(0, 10)}… Readers pick it up within a minute.`, good: true }
      }
      setWorking('checking your Derev on chain and with Twetch…')
      const checked = await checkNftFace(address, record.nft, () => pause(RECHECK_MS))
      // Without a result the Derev is kept as unchecked, so the picker goes on saying that the
      // check is still to come.
      setFace(checked ?? { nft: record.nft, ok: null })
      return savedFaceText(checked)
    })

  // An effect event sees the state of the latest render, so the save includes the picture that has
  // just been prepared.
  const saveWaiting = useEffectEvent(() => {
    setSaveWaits(false)
    void save()
  })
  useEffect(() => {
    // If nothing is being prepared, the save starts right after the button is pressed.
    if (saveWaits && preparing === 0) saveWaiting()
  }, [saveWaits, preparing])
  const prepare = async (ready: Promise<void>) => {
    // A count and not a flag, since a banner and a picture can be in preparation at once: with two
    // under way, the first to finish leaves 1 and the save still waits.
    setPreparing((count) => count + 1)
    // If the picture can't be used, don't save the profile without it. The user already sees the error.
    await ready.catch(() => setSaveWaits(false))
    // Runs after a failure too. By then the waiting save has been called off, and that order
    // matters: a count of zero with the save still waiting would start it.
    setPreparing((count) => count - 1)
  }

  const mint = () =>
    work('asking the house to mint…', async () => {
      const { txid, number } = await mintNumber(address)
      if (number !== null) {
        // Compares as numbers, since a plain sort goes by text and would put 10 before 9. The
        // lowest number comes first and is the one shown if none is chosen.
        setNumbers([...numbers, number].sort((a, b) => a - b))
        // Selects the new number in the form only; it enters the profile with the next save.
        change({ number })
      }
      return { text: `Minted #${number ?? '?'} to this wallet · ${txid.slice(0, 10)}…`, good: true }
    })

  // The three must change together. If the old `face` stayed behind, the next save would sign the
  // old collectible with the new picture.
  const wear = ({ pfp, file, nft }: WornPicture) => {
    change({ pfp })
    setFiles((old) => ({ ...old, avatar: file }))
    setFace(nft)
  }

  // Falls back just as `profileRecord` does, so the number shown is the one that gets signed.
  const shownNumber = profile.number ?? numbers[0]
  // Also covers the wait for a picture, so that the picker's buttons stay disabled until the save
  // is through.
  const isBusy = working !== null || saveWaits
  const about = [handle && `$${handle}`, shownNumber !== undefined && `#${shownNumber}`].filter(Boolean).join(' · ')
  return (
    <div className={styles.editor}>
      <PicturePicker
        address={address}
        name={profile.name}
        about={about}
        banner={files.banner?.preview ?? profile.banner}
        bannerChosen={files.banner !== undefined}
        onBanner={(banner) => setFiles((old) => ({ ...old, banner }))}
        worn={{ pfp: profile.pfp, file: files.avatar, nft: face }}
        onWear={wear}
        onError={(text) => setNotice({ text, good: false })}
        onPreparing={prepare}
        busy={isBusy}
      />
      <Field
        label="Name"
        maxLength={40}
        placeholder="what people call you"
        value={profile.name}
        onChange={(name) => change({ name })}
      />
      <TextBox
        label="Bio"
        rows={2}
        maxLength={280}
        placeholder="a line or two"
        value={profile.bio}
        onChange={(bio) => change({ bio })}
      />
      <div className={styles.pair}>
        {shownNumber === undefined ? (
          <div className={styles.none}>
            <p className="quiet">Number shown: no number on this wallet yet</p>
            <Pill disabled={isBusy} onClick={mint}>
              Mint my number (free)
            </Pill>
          </div>
        ) : (
          <Select
            label="Number shown"
            options={[...new Set([...numbers, shownNumber])].map((number) => [String(number), `#${number}`] as const)}
            value={String(shownNumber)}
            onChange={(number) => change({ number: Number(number) })}
          />
        )}
        <Select
          label="Flag"
          options={[[COUNTRY_FLAG, 'my country'], ...flags.map(({ code, name }) => [code, name || code] as const)]}
          value={profile.flag}
          onChange={(flag) => change({ flag })}
        />
      </div>
      <div className={styles.more}>
        <FlagClaim onClaimed={async () => setFlags(await readFlags(address).catch(() => flags))} />
        <code>{shortMiddle(address, 8, 4)}</code>
      </div>
      <WebAccountsPanel address={address} />
      <footer className={styles.foot}>
        {notice && <Notice tone={notice.good ? 'good' : 'bad'}>{notice.text}</Notice>}
        <Button kind="main" wide busy={isBusy} onClick={() => setSaveWaits(true)}>
          <span aria-live="polite">{working ?? (saveWaits ? 'getting your picture ready…' : 'Save profile')}</span>
        </Button>
      </footer>
    </div>
  )
}
