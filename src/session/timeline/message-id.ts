/** A fresh id for a message, and, behind a prefix, for whatever else needs one. */
export function generateMessageId(): string {
  return `msg_${Date.now()}_${Math.random().toString(36).slice(2, 11)}`;
}
