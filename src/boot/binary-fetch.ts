// A plain script that runs before the app. On Android, it replaces the page's `fetch` before any library can keep the
// old one. It also tells the user if the app does not start.
import { tellIfNotStarted } from './not-started.ts'
import { installWholeFetch } from './whole-fetch.ts'

installWholeFetch(window)
tellIfNotStarted()
