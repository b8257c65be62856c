// A plain script that runs before the app: libraries that take the page's fetch when they load get the whole one, and somebody is
// there to say so when the app itself does not come.
import { tellIfNotStarted } from './not-started.ts'
import { installWholeFetch } from './whole-fetch.ts'

installWholeFetch(window)
tellIfNotStarted()
