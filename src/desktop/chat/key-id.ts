/** The id of the chat's key in the bar. The box opens above that key, and gives the focus back to it. */
export const CHAT_KEY_ID = 'chat-key'
