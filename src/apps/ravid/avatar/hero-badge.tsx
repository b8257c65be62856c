// Shows players how others see them: a small badge, and a card that it opens.
import { useEffect, useState } from 'react'
import { PlayerStats } from '#games/leaders/numbers.tsx'
import { OnChainRankLinks } from '#games/leaders/on-chain.tsx'
import { RankBadge } from '#games/leaders/rank-badge.tsx'
import { fetchWorldStats } from '#games/leaders/records.ts'
import { type CleanAvatarLook, normalizeAvatarLook } from '#games/looks/avatar-look.ts'
import { loadOwnLook, onOwnLookChange, saveOwnLook } from '#games/looks/own-look.ts'
import { describeHeroLook, heroLookFor } from '#games/pixels/heroes/looks.ts'
import { heroSheetReady, paintHeroFrame } from '#games/pixels/heroes/sheets.ts'
import { useThisRoom } from '#games/rooms/frame/this-room.ts'
import { WorldKey } from '#games/rooms/frame/world-key.tsx'
import { rankText } from '#games/rooms/ranks.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import { useRead } from '#ui/use-read.ts'
import styles from './avatar.module.css'
import { HeroRank } from './hero-rank.tsx'
import type { MakerTab } from './maker.tsx'
import { avatarHeads } from './studio.ts'
import { TurningAvatar } from './turning-avatar.tsx'

/**
 * The dynamic import keeps the maker's code out of the badge's own static imports. The `MakerTab`
 * import above is a type only, so it doesn't pull the maker in either.
 */
const AvatarMaker = lazyScreen(() => import('./maker.tsx'))

/**
 * The order matters: the badge shows the first picture that could be painted, so 'idle' stands for
 * the player there. The card shows all of them in this order.
 */
const HERO_POSES = ['idle', 'guard', 'gun-0', 'run-1']

/** Returns the look that the player has made for their avatar; null if they have made none. */
function useOwnLook(): CleanAvatarLook | null {
  // The function itself is passed, not its result, so the stored look is read once, when the
  // component mounts, and not at each render.
  const [look, setLook] = useState(loadOwnLook)
  // What `onOwnLookChange` returns is the effect's cleanup. This subscription is the only thing
  // that changes `look` after mounting, so code that saves a look doesn't set any state here.
  useEffect(() => onOwnLookChange(setLook), [])
  return look
}

/** Returns pictures of the player's figure in different poses, in the player's colours. */
function useHeroPictures(id: string): readonly string[] {
  // Empty until the sheet is ready and the frames are painted. Until then `heroes[0]` is
  // undefined, and the badge can do without a picture.
  const [pictures, setPictures] = useState<readonly string[]>([])
  useEffect(() => {
    // Loading the sheet can outlast this effect. The cleanup turns the flag off, so that a late
    // result for an earlier `id` can't replace the pictures of the current one.
    let isOn = true
    const paint = () => {
      // A pose without a frame gives an empty list, which `flatMap` drops. The result can
      // therefore be shorter than `HERO_POSES`, and its places don't have to match the poses.
      const frames = HERO_POSES.flatMap((pose) => paintHeroFrame(pose, heroLookFor(id), 2) ?? [])
      if (isOn) setPictures(frames.map((frame) => frame.toDataURL()))
    }
    void heroSheetReady().then(paint)
    return () => {
      isOn = false
    }
  }, [id])
  return pictures
}

/**
 * Renders nothing while there is no `me`. The check is made here, outside `Badge`, so that `Badge`
 * can count on an id and call its hooks unconditionally.
 */
export function HeroBadge() {
  const { me } = useThisRoom()
  return me && <Badge id={me} />
}

/**
 * Chooses between two figures: the avatar that the player made, or the hero that follows from
 * their id. The key in the world, the card and the maker all get their data from here.
 */
function Badge({ id }: { id: string }) {
  const { signed, rank } = useThisRoom()
  const own = useOwnLook()
  // A look that was made earlier counts only while the player is signed in. `own` is still what
  // the maker starts with, so the two must be kept apart.
  const worn = signed ? own : null
  const heroes = useHeroPictures(id)
  // `avatarHeads` returns an empty list if the device can't draw in 3D. The missing first picture
  // then becomes null, and the badge falls back to the hero's picture.
  const head = useRead(worn, async (look) => (await avatarHeads([normalizeAvatarLook(look)]))[0] ?? null)
  const [isOpen, setOpen] = useState(false)
  // One value says both whether the maker is open and where: null is closed, and 'brevhold' is
  // open on the tab for pasting.
  const [maker, setMaker] = useState<MakerTab | null>(null)
  const picture = (worn && head.data) || heroes[0]
  return (
    <>
      <WorldKey
        rare
        pressed={isOpen}
        title="How the others see you"
        className={styles.badge}
        data-look={worn ? 'own avatar' : describeHeroLook(heroLookFor(id))}
        onClick={() => setOpen(true)}
      >
        {picture && <img src={picture} alt="" />}
        You
        {rank && <RankBadge badge={rank.badge} title={rankText(rank)} width={30} height={20} />}
      </WorldKey>
      {isOpen && (
        <Sheet title="How the others see you" onClose={() => setOpen(false)}>
          <div className={styles.card}>
            {worn ? (
              <Worn look={worn} onMake={setMaker} />
            ) : (
              <Hero id={id} pictures={heroes} signed={signed} onMake={setMaker} />
            )}
            <Standing id={id} />
          </div>
        </Sheet>
      )}
      {maker && (
        <AvatarMaker
          initial={own}
          seed={id}
          startTab={maker}
          onClose={() => setMaker(null)}
          onSave={(look) => {
            // Saving and closing are separate steps, because the maker only reports the look and
            // doesn't close itself.
            saveOwnLook(look)
            setMaker(null)
          }}
        />
      )}
    </>
  )
}

type OnMake = (tab: MakerTab) => void

/**
 * Taking the avatar off saves null. Once `useOwnLook` hears of that, `worn` is null and `Badge`
 * shows `Hero` in the same open card.
 */
const Worn = ({ look, onMake }: { look: CleanAvatarLook; onMake: OnMake }) => (
  <>
    <TurningAvatar look={normalizeAvatarLook(look)} className={styles.stage} />
    <p>This is you to everyone here, in rur Idezo, in the Arena and inside: the avatar you made.</p>
    <Button kind="main" wide onClick={() => onMake('body')}>
      Change your avatar
    </Button>
    <Buttons>
      <Button onClick={() => onMake('brevhold')}>Paste from Brevhold</Button>
      <Button onClick={() => saveOwnLook(null)}>Go back to the man in red</Button>
    </Buttons>
  </>
)

interface HeroProps {
  readonly id: string
  readonly pictures: readonly string[]
  /**
   * Can be null as well as false. `Hero` shows the visitor's text for both, but `Standing` asks
   * people to sign in only if it is exactly false.
   */
  readonly signed: boolean | null
  readonly onMake: OnMake
}

/**
 * The description and the pictures both come from `heroLookFor(id)`, so they have to be given the
 * same id to agree.
 */
const Hero = ({ id, pictures, signed, onMake }: HeroProps) => (
  <>
    <div className={styles.heroes}>
      {pictures.map((picture) => (
        <img key={picture} src={picture} alt="" />
      ))}
    </div>
    <p>
      {`Everyone starts as the man in red, each in a look of their own. Yours: ${describeHeroLook(heroLookFor(id))}.`}
    </p>
    {signed ? (
      <>
        <Button kind="main" wide onClick={() => onMake('body')}>
          Make your own avatar
        </Button>
        <Button onClick={() => onMake('brevhold')}>Paste from Brevhold</Button>
        <p className="quiet">
          Make your own (your build, face, hair and clothes) or bring the one you made in Brevhold. Until then your man
          in red comes from your identity, so he looks the same to everyone.
        </p>
      </>
    ) : (
      <p className="quiet">
        A visitor gets a new look each visit. Sign in to wear an avatar of your own making, the same to everyone.
      </p>
    )}
  </>
)

/** Shows the player's rank and fight statistics. Visitors are told to sign in for a rank. */
function Standing({ id }: { id: string }) {
  const { signed, rank } = useThisRoom()
  // The id is null for anyone who isn't signed in, so there is no address to fetch for. The hook
  // stands above the early return because hooks must run in the same order at each render.
  const stats = useRead(signed ? id : null, (address) => fetchWorldStats(address))
  // Without a sign-in this shows the hint or nothing: `signed` false and no rank gives the hint,
  // while null, or a rank that is still there, gives `false`, which React doesn't draw.
  if (!signed)
    return (
      signed === false &&
      !rank && (
        <p className="quiet">Sign in to earn a rank and the weapons it opens. A visitor has fists and a knife.</p>
      )
    )
  return (
    <>
      {rank && (
        <>
          <h3>Your rank</h3>
          <HeroRank rank={rank} />
          <p className="quiet">
            Fighting earns it: the harm you do, your knockouts, and Arena rounds, podiums and wins. Each rank opens more
            weapons here. In the Arena everyone has the same: fists, a knife, a pistol and a shotgun.
          </p>
        </>
      )}
      {stats.data && (
        <>
          <h3>Your fighting, all time</h3>
          <PlayerStats s={stats.data} />
        </>
      )}
      <OnChainRankLinks addr={id} mine />
    </>
  )
}
