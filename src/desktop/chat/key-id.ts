/** The id of the chat button in the bar. The chat usually opens above this button, and gives the focus back to it. */
export const CHAT_KEY_ID = 'chat-key'
