// A plain script that runs before the app. It replaces the page's `fetch` before any library keeps the old one, and
// tells the user if the app itself does not start.
import { tellIfNotStarted } from './not-started.ts'
import { installWholeFetch } from './whole-fetch.ts'

installWholeFetch(window)
tellIfNotStarted()
