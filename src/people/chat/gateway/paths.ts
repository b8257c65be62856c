// The paths that the chat's site on chain may read from the network. All others are refused.
import { ADDRESS, form, isUnsafePath, SEGMENT, SLUG } from '../forms.ts'

const HASH = '[0-9a-fA-F]{64}'

const isRead = form(
  '/boards',
  `/boards/${SLUG}/(?:channels|roles|members|available|invites)`,
  `/boards/${SLUG}/channels/${SEGMENT}/members`,
  '/chat/rooms',
  `/chat/${SEGMENT}/messages(?:\\?(?:after|before)=\\d{1,12})?`,
  `/chat/dm/${SEGMENT}`,
  '/varnok/(?:joined|prefs)',
  `/varnok/(?:who|pubkey|keys)/${SEGMENT}`,
  `/varnok/keys/missing/${SEGMENT}`,
  `/varnok/invite/${SLUG}(?:\\?code=[A-Za-z0-9]{8,16})?`,
  `/resolve/${SEGMENT}`,
  "/memes(?:\\?[A-Za-z0-9=&%._+~*'()!-]{0,240})?",
  '/memes/tags(?:\\?limit=\\d{1,3})?',
  `/flags/${ADDRESS}`,
)

const isFlagPath = form('/flags/[a-z0-9-]{1,60}\\.png')

const isFile = form(
  `/boards/${SLUG}/icon(?:\\?v=\\d{1,6})?`,
  `/chat/file/${SEGMENT}`,
  `/b/${HASH}`,
  `/content/${HASH}_\\d{1,6}`,
  `/id/${SEGMENT}\\.svg`,
  `/deed/board/${SLUG}\\.svg`,
)

export const mayRead = (path: unknown): path is string => isRead(path) && !isUnsafePath(path)

/**
 * Whether the path leads to the picture of a flag. These pictures are public; all other files are loaded in the user's
 * session.
 */
export const isFlagPicture = (path: unknown): path is string => isFlagPath(path) && !isUnsafePath(path)

export const mayFetch = (path: unknown): path is string => isFlagPicture(path) || (isFile(path) && !isUnsafePath(path))
