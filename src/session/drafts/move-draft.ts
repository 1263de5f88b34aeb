import { Listeners } from "@/base/listeners";
import { EMPTY_DRAFT } from "./draft-record.ts";
import { getDraftStore } from "./draft-store.ts";

/** A field writes what is typed once it is on the screen. Called, it writes at once. */
export const writeTypedTexts = new Listeners();

/** By then the field that the draft was written in is gone, and has written its last letters. */
const LAST_LETTERS_MS = 500;

/** Takes a draft along to where its person goes on writing. */
export function moveDraft(from: string, to: string): void {
  writeTypedTexts.call();
  const drafts = getDraftStore().getState();
  const { text, attachments } = drafts.getDraftInput(from) ?? EMPTY_DRAFT;
  drafts.clearDraftInput({ draftKey: from, lifecycle: "sent" });
  if (text || attachments.length > 0) drafts.saveDraftInput({ draftKey: to, draft: { text, attachments } });
  setTimeout(() => {
    const last = drafts.getDraftInput(from)?.text;
    if (!last) return;
    drafts.clearDraftInput({ draftKey: from, lifecycle: "sent" });
    writeTypedTexts.call();
    const now = drafts.getDraftInput(to)?.text ?? "";
    const place = now.startsWith(text) ? text.length : 0;
    drafts.editDraftText({ draftKey: to, text: now.slice(0, place) + last + now.slice(place) });
  }, LAST_LETTERS_MS);
}
