import { createContext } from 'react'

/** Whether this part of the page is in sight. It is not in an app that lies behind others, or behind the wallet. */
export const InSight = createContext(true)
