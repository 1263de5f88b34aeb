import { EMPTY_DRAFT, type DraftInput } from "./draft-record.ts";
import { getDraftStore } from "./draft-store.ts";

/** What comes back stands in front of what has been typed and attached meanwhile. */
function putBefore(returned: DraftInput, typed: DraftInput): DraftInput {
  return {
    text: [returned.text, typed.text].filter(Boolean).join("\n"),
    attachments: [...returned.attachments, ...typed.attachments],
  };
}

/** Takes back what was not sent. Whoever keeps its images may let go of them then. */
export async function returnToDraft(draftKey: string, unsent: DraftInput): Promise<void> {
  const { hydrateDraftInput, saveDraftInput } = getDraftStore().getState();
  const typed = (await hydrateDraftInput({ draftKey })) ?? EMPTY_DRAFT;
  saveDraftInput({ draftKey, draft: putBefore(unsent, typed) });
}
