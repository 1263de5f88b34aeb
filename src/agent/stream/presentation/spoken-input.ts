import type { UserMessageItem } from "@/session/timeline/stream-item";

const spokenInput =
  /^\s*<spoken-input>([^]*)<\/spoken-input>(?:\s*<instruction>This message was spoken by the user\.[^]*<\/instruction>)?\s*$/;

const stripped = new WeakMap<UserMessageItem, UserMessageItem>();

/** What was spoken goes to the agent in an envelope that says so. The conversation shows the words alone. */
export function stripSpokenInput(item: UserMessageItem): UserMessageItem {
  if (!item.text.includes("<spoken-input>")) return item;
  let shown = stripped.get(item);
  if (!shown) {
    const text = spokenInput.exec(item.text)?.[1]?.trim();
    shown = text === undefined ? item : { ...item, text };
    stripped.set(item, shown);
  }
  return shown;
}

/** The same for the beginning of a message, which may end within the envelope. */
export function stripSpokenPreview(preview: string): string {
  return /^\s*<spoken-input>\s*([^]*?)\s*(?:<\/[^]*)?$/.exec(preview)?.[1] ?? preview;
}
