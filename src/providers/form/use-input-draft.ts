import { useEffect, useMemo } from "react";
import { useStore } from "zustand";
import { shallow } from "zustand/shallow";
import { useStoreWithEqualityFn } from "zustand/traditional";
import { useStoreWhileActive } from "@/device/panel-activity";
import { EMPTY_DRAFT, toDraftInputIfReady } from "@/session/drafts/draft-record";
import { getDraftStore } from "@/session/drafts/draft-store";
import { InputDraft } from "./input-draft";

/**
 * What a composer holds while it is written in. Nothing of it changes with the text, which is read from `textSource`.
 * For an agent that does not exist yet, `useAgentInputDraft` adds the choice of what it will run on.
 */
export function useInputDraft(draftKey: string) {
  const store = getDraftStore();
  const draft = useMemo(() => new InputDraft(store, draftKey), [store, draftKey]);
  useEffect(() => draft.open(), [draft]);
  const { textReplacement, isHydrated } = useStore(draft.state);
  // Out of sight too: a message that waits for its files goes by itself, and must take them along.
  const attachments = useStoreWithEqualityFn(
    store,
    ({ drafts }) => (toDraftInputIfReady(drafts.get(draftKey)) ?? EMPTY_DRAFT).attachments,
    shallow,
  );
  const attachmentFocusRequestId = useStoreWhileActive(
    store,
    ({ attachmentFocusRequestByDraftKey }) => attachmentFocusRequestByDraftKey.get(draftKey) ?? 0,
  );
  const { textSource, editText, replaceText, setAttachments, clear } = draft;
  return {
    textSource,
    editText,
    replaceText,
    textReplacement,
    attachments,
    setAttachments,
    clear,
    isHydrated,
    /** Counts the files that were attached from elsewhere: the field takes the focus each time. */
    attachmentFocusRequestId,
  };
}
