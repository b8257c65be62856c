// The avatar maker. ?tab=hair opens one of its tabs.
import { fakeFacade } from '../../../../test/fake-facade.ts'
import AvatarMaker, { type MakerTab } from './maker.tsx'

fakeFacade()
const tab = (new URLSearchParams(location.search).get('tab') ?? 'body') as MakerTab

export const Wardrobe = () => (
  <AvatarMaker initial={null} seed="Lena" startTab={tab} onSave={() => {}} onClose={() => {}} />
)
