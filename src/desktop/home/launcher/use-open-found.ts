import { appOfWindow } from '#apps/apps.ts'
import { announce } from '#common/events.ts'
import { useDesk } from '../desk.ts'
import { closeLauncher, setSearch, useHome } from '../home.ts'
import { runSearchWord } from '../search-word.ts'
import { asksForTerminal, launcherGroups, meantBy } from './groups.ts'

/**
 * Returns a function for the Enter key in a search of apps. It opens the app or the terminal that the search means, or
 * does what a hidden word stands for.
 */
export function useOpenFound(): () => void {
  const { catalogue, opener } = useDesk()
  const { layout, search } = useHome()
  return () => {
    const query = search.trim().toLowerCase()
    if (!query || runSearchWord(search)) return
    const entry = meantBy(query, launcherGroups(catalogue, layout, query))
    const isNamed = entry?.name.toLowerCase().startsWith(query)
    const terminal = !isNamed && asksForTerminal(query) && appOfWindow('terminal') !== undefined
    if (!entry && !terminal) return
    closeLauncher()
    setSearch('')
    if (terminal) announce('quenrix:open-terminal')
    else if (entry) opener.launchEntry(entry)
  }
}
