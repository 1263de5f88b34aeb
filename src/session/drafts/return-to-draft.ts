import { identifyAttachment } from "../identify-attachment.ts";
import { EMPTY_DRAFT, type DraftInput } from "./draft-record.ts";
import { getDraftStore } from "./draft-store.ts";

/**
 * What comes back stands in front of what has been typed and attached meanwhile. An attachment that is in both is kept
 * once.
 */
function putBefore(returned: DraftInput, typed: DraftInput): DraftInput {
  const known = new Set(returned.attachments.map(identifyAttachment));
  const others = typed.attachments.filter((attachment) => !known.has(identifyAttachment(attachment)));
  return {
    text: [returned.text, typed.text].filter(Boolean).join("\n"),
    attachments: [...returned.attachments, ...others],
  };
}

/**
 * Takes back what was not sent, with the ids under which the device still has it. Its images need not be retained
 * elsewhere any more then. It is there at once, unless the drafts are still to be read.
 */
export async function returnToDraft(
  draftKey: string,
  unsent: DraftInput,
  returned: readonly string[] = [],
): Promise<void> {
  const { isRead, getDraftInput, hydrateDraftInput, saveDraftInput } = getDraftStore().getState();
  if (!isRead()) await hydrateDraftInput({ draftKey });
  saveDraftInput({ draftKey, draft: putBefore(unsent, getDraftInput(draftKey) ?? EMPTY_DRAFT), returned });
}
