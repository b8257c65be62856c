/*
 * Shows the Personalize screen with sample data: loading the module installs a fake facade whose
 * wallet holds three pictures, before `LookScreen` is drawn.
 */
import { AppFrame } from '#ui/frame/app-frame.tsx'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { samplePiece, sampleState } from '../../../test/samples.ts'
import Personalize from './personalize.tsx'

const HELD = [1, 2, 3].map((at) => ({
  ...samplePiece(),
  outpoint: `${'ab'.repeat(32)}_${at}`,
  contentType: 'image/png',
  contentUrl: '',
  name: `Derev ${at}`,
}))

fakeFacade({ wallet: { state: sampleState({ ordinals: HELD }) } })

/** The screen that edits the look. */
export const LookScreen = () => (
  <AppFrame>
    <Personalize />
  </AppFrame>
)
