/** The key in the bar: the box stands over it, and gives it the focus back. */
export const CHAT_KEY_ID = 'chat-key'
