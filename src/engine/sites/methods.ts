/*
 * Passes each site function through `method`, so callers reach them on one object.
 */
import { method } from '../methods.ts'
import { postSiteHead, siteOwner, siteSign } from './sites.ts'

/** Sites on chain. */
export class SiteMethods {
  postSiteHead = method(postSiteHead)
  siteOwner = method(siteOwner)
  siteSign = method(siteSign)
}
