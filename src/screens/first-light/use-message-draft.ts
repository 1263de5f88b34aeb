import { useEffect, useRef, useState } from "react";
import { getDraftInput } from "@/session/drafts/draft-record";
import { getDraftStore } from "@/session/drafts/draft-store";
import { useDraftStore } from "@/session/drafts/use-draft-store";
import { buildDraftStoreKey } from "@/session/workspace-tabs/draft-keys";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";

interface Receiver {
  serverId: string;
  agentId: string;
}

/** What did not arrive comes back, before what has been typed meanwhile. */
export async function returnToMessageDraft({ text, ...receiver }: Receiver & { text: string }): Promise<void> {
  const draftKey = buildDraftStoreKey(receiver);
  const { hydrateDraftInput, editDraftText } = getDraftStore().getState();
  const typed = await hydrateDraftInput({ draftKey });
  editDraftText({ draftKey, text: [text, typed?.text].filter(Boolean).join("\n") });
}

/** What the person is about to say. */
export function useMessageDraft(receiver: Receiver) {
  const draftKey = buildDraftStoreKey(receiver);
  const field = useRef<EditingTextInputHandle>(null);
  const getSnapshot = () => getDraftStore().getState().getDraftInput(draftKey)?.text ?? "";
  const [initialText] = useState(getSnapshot);
  const isEmpty = useDraftStore(({ drafts }) => !getDraftInput(drafts.get(draftKey))?.text.trim());
  // The text also comes from elsewhere: from the device, from another tab, or back from a message that was not sent.
  useEffect(() => {
    const store = getDraftStore();
    const show = () => {
      const text = store.getState().getDraftInput(draftKey)?.text ?? "";
      if (field.current?.getText() !== text) field.current?.replaceText(text);
    };
    show();
    return store.subscribe(({ drafts }, before) => {
      if (drafts.get(draftKey) !== before.drafts.get(draftKey)) show();
    });
  }, [draftKey]);
  const setText = (text: string) => getDraftStore().getState().editDraftText({ draftKey, text });
  const clear = () => getDraftStore().getState().clearDraftInput({ draftKey, lifecycle: "sent" });
  return { field, initialText, isEmpty, getSnapshot, setText, clear };
}
export type MessageDraft = ReturnType<typeof useMessageDraft>;
