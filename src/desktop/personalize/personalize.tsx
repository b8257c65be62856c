/*
 * Puts the sections of the screen together and owns what they share: the current look, the address
 * of the stored picture and the list of held pictures. Sections that edit single settings hand
 * them to `change`, which merges them into the look and saves it, while `Looks` saves a complete
 * look itself.
 */
import { useEffect, useState } from 'react'
import { now } from '#common/clock.ts'
import type { LookSettings } from '#common/types/look.ts'
import { Button } from '#ui/controls/button.tsx'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { DEFAULT_LOOK, saveLook, useLook } from '#ui/look/look.ts'
import { wallPictureUrl } from '#ui/look/wall-picture.ts'
import { Colors } from './colors.tsx'
import { DeskRows } from './desk-rows.tsx'
import { type HeldPicture, heldPictures } from './held-pictures.ts'
import { Looks } from './looks.tsx'
import styles from './personalize.module.css'
import { Preview } from './preview.tsx'
import { Things } from './things.tsx'
import { Wallpapers } from './wallpapers.tsx'

const NARROW = 720

/**
 * Lets the user change the look of the desktop: its wallpaper, its colours, its icons and more. Each change to the look
 * takes effect at once.
 */
export default function Personalize() {
  const look = useLook()
  const [picture, setPicture] = useState<string | null>(null)
  // Null means that the pictures are still being read, and an empty list that there are none;
  // `Things` shows a different text for each.
  const [held, setHeld] = useState<readonly HeldPicture[] | null>(null)
  // Measured once, so resizing the window later doesn't add or remove sections, and the preview
  // keeps the time of opening. A width of exactly 720 counts as wide.
  const [opened] = useState(() => ({ narrow: window.innerWidth < NARROW, at: now() }))

  useEffect(() => {
    // Either promise may settle after the screen has closed; its result is then ignored.
    let stands = true
    void wallPictureUrl().then((url) => stands && setPicture(url))
    void heldPictures().then((pictures) => stands && setHeld(pictures))
    return () => {
      stands = false
    }
  }, [])

  // Whole top-level fields are replaced: a new `wall` isn't merged with the old one.
  const change = (part: Partial<LookSettings>) => void saveLook({ ...look, ...part })
  const dropHeld = (url: string) => setHeld((all) => all?.filter((one) => one.url !== url) ?? null)
  const isAsItCame = JSON.stringify(look) === JSON.stringify(DEFAULT_LOOK)

  return (
    <>
      <AppTop title="Personalize" />
      <Page>
        <div className={styles.all}>
          <div className={styles.stage}>
            <Preview look={look} narrow={opened.narrow} at={opened.at} />
          </div>
          <Looks look={look} picture={picture} />
          <Wallpapers
            look={look}
            change={change}
            picture={picture}
            onPicture={setPicture}
            held={held ?? []}
            onBroken={dropHeld}
          />
          {!opened.narrow && <Things look={look} change={change} held={held} onBroken={dropHeld} />}
          <Colors look={look} change={change} />
          <DeskRows look={look} change={change} narrow={opened.narrow} />
          <footer className={styles.foot}>
            <Button disabled={isAsItCame} onClick={() => saveLook(DEFAULT_LOOK)}>
              Back to how it came
            </Button>
            <small>Kept on this machine only.</small>
          </footer>
        </div>
      </Page>
    </>
  )
}
