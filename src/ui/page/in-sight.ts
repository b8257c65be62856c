import { createContext } from 'react'

/** Whether the user can see this part of the page: false in an app that is behind others, or behind the wallet. */
export const InSight = createContext(true)
