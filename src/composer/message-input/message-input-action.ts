/** What a key can ask a message input to do. */
export type MessageInputKeyboardAction =
  | "send"
  | "dictation-confirm"
  | "dictation-toggle"
  | "dictation-cancel"
  | "voice-toggle"
  | "voice-mute-toggle";
