/*
 * Connects the featured picker to the desk's catalogue and to the list in force now, and loads its
 * code lazily.
 */
import { AppErrorBoundary } from '#ui/frame/app-error-boundary.tsx'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import { useFeaturedApps } from '#ui/icons/featured-apps.ts'
import { useDesk } from '../desk.ts'
import { pickFeatured } from '../home.ts'
import { isListedApp } from '../launcher/groups.ts'

const FeaturedPicker = lazyScreen(() => import('./featured-picker.tsx'))

/** Shows the picker over the home or the launcher, wherever a founder opened it. */
export function PickFeatured() {
  // Apps matched by `isListedApp` are kept out of the built-ins, because the picker reads the
  // listings itself and would offer them twice.
  const { catalogue } = useDesk()
  const { apps, picked } = useFeaturedApps()
  return (
    <AppErrorBoundary name="Featured" quiet>
      <FeaturedPicker
        builtIns={catalogue.apps.filter((app) => !isListedApp(app))}
        current={apps}
        picked={picked}
        onClose={() => pickFeatured(false)}
      />
    </AppErrorBoundary>
  )
}
