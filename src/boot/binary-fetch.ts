// A plain script that runs before the app. So libraries that take the page's `fetch` as they load get the one that can
// send bytes, and if the app itself does not come, something is there to say so.
import { tellIfNotStarted } from './not-started.ts'
import { installWholeFetch } from './whole-fetch.ts'

installWholeFetch(window)
tellIfNotStarted()
