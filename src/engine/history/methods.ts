/*
 * Turns functions that take the wallet as their first argument into methods, through which they
 * also call one another.
 */
import { method } from '../methods.ts'
import { actOlder, actReadLatest } from './addresses.ts'
import { activity, activityPage } from './page.ts'
import { actReadRecords } from './records.ts'
import { actSweepAll } from './sweep.ts'

/** The activity of the wallets, page by page. */
export class HistoryMethods {
  activity = method(activity)
  activityPage = method(activityPage)
  actOlder = method(actOlder)
  actReadLatest = method(actReadLatest)
  actReadRecords = method(actReadRecords)
  /**
   * Calls made while a sweep runs share its promise.
   */
  actSweepAll = method(actSweepAll)
}
