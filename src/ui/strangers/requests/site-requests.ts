// What sites on chain may ask for. The requests of each subject are in a file of their own. Requests that only one app
// answers are in that app's row in `apps/apps.ts`.
import { chatRequests } from './chat-requests.ts'
import { marketRequests } from './market-requests.ts'
import { openRequests } from './open-requests.ts'
import { postRequests } from './post-requests.ts'
import type { RequestTable } from './request.ts'
import { voidRequests } from './void-requests.ts'
import { zezRequests } from './zez-requests.ts'

export const SITE_REQUESTS: RequestTable = {
  ...postRequests,
  ...openRequests,
  ...marketRequests,
  ...chatRequests,
  ...voidRequests,
  ...zezRequests,
}
