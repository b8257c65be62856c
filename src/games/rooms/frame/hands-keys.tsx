import type { ArmsController, ArmsState } from '../../first-person/mount-arms.ts'
import styles from './world.module.css'
import { WorldKey } from './world-key.tsx'

/** Two buttons: one shows the weapon and changes it, the other raises or lowers the hands. */
export const HandsKeys = ({ arms, state: { name, up } }: { arms: ArmsController; state: ArmsState }) => (
  // biome-ignore lint/a11y/useSemanticElements: these are not fields of a form.
  <div role="group" aria-label="What is in your hands" className={styles.hands}>
    <WorldKey title="The next weapon (1 to 9, or the wheel)" onClick={() => arms.next(1)}>
      {up ? name : 'Hands away'}
    </WorldKey>
    <WorldKey
      sign={up ? 'palm' : 'fist'}
      pressed={!up}
      title={up ? 'Put them away (H)' : 'Hands up (H)'}
      onClick={() => arms.toggle()}
    />
  </div>
)
