// A plain script that runs before the app: libraries that take the page's fetch when they load get the whole one.
import { installWholeFetch } from './whole-fetch.ts'

installWholeFetch(window)
