import { createStore, type StoreApi } from "zustand/vanilla";
import { isSameList } from "../../base/is-same-list.ts";
import { isWorkspaceAttachment, type ComposerAttachment, type WorkspaceAttachment } from "../composer-attachment.ts";
import { withEntry } from "../preserve-identity.ts";
import { appendWorkspaceAttachment, getAttachmentKey } from "./attachment-key.ts";

type Attachments = readonly WorkspaceAttachment[];
/** By the keys of `scope-key.ts`. Never an empty list. */
type AttachmentsByScope = ReadonlyMap<string, Attachments>;

export interface WorkspaceAttachmentsStore {
  attachmentsByScope: AttachmentsByScope;
  setWorkspaceAttachments: (scope: { scopeKey: string; attachments: Attachments }) => void;
  addWorkspaceAttachment: (scope: { scopeKey: string; attachment: WorkspaceAttachment }) => void;
  clearWorkspaceAttachments: (scope: { scopeKey: string }) => void;
  /** From all scopes that hold it. */
  removeWorkspaceAttachmentsMatching: (attachmentKey: string) => void;
  /** Takes away what a message has carried. A review goes when its comments do. */
  removeSentContextAttachments: (attachments: readonly ComposerAttachment[]) => void;
}

const none: Attachments = [];

/** What other parts of a workspace hand to its composers: reviews, comments, elements of pages, earlier conversations. */
export function createWorkspaceAttachmentsStore(): StoreApi<WorkspaceAttachmentsStore> {
  return createStore<WorkspaceAttachmentsStore>()((set, get) => {
    const change = (scopeKey: string, revise: (attachments: Attachments) => Attachments) =>
      set((state) => {
        const { attachmentsByScope } = state;
        const before = attachmentsByScope.get(scopeKey) ?? none;
        const next = revise(before);
        if (isSameList(before, next)) return state;
        return { attachmentsByScope: withEntry(attachmentsByScope, scopeKey, next.length > 0 ? next : undefined) };
      });
    return {
      attachmentsByScope: new Map(),
      setWorkspaceAttachments: ({ scopeKey, attachments }) => change(scopeKey, () => attachments),
      addWorkspaceAttachment: ({ scopeKey, attachment }) =>
        change(scopeKey, (attachments) => appendWorkspaceAttachment(attachments, attachment)),
      clearWorkspaceAttachments: ({ scopeKey }) => change(scopeKey, () => none),
      removeWorkspaceAttachmentsMatching(attachmentKey) {
        for (const scopeKey of get().attachmentsByScope.keys())
          change(scopeKey, (attachments) => attachments.filter((each) => getAttachmentKey(each) !== attachmentKey));
      },
      removeSentContextAttachments(attachments) {
        for (const attachment of attachments.filter(isWorkspaceAttachment))
          if (attachment.kind !== "review") get().removeWorkspaceAttachmentsMatching(getAttachmentKey(attachment));
      },
    };
  });
}

/** The instance that the app uses. */
export const workspaceAttachmentsStore = createWorkspaceAttachmentsStore();

/** Scope after scope. What stands in two of them is listed twice. */
export function collectWorkspaceAttachmentsForScopes({
  attachmentsByScope,
  scopeKeys,
}: {
  attachmentsByScope: AttachmentsByScope;
  scopeKeys: readonly string[];
}): Attachments {
  const lists = scopeKeys.flatMap((scopeKey) => {
    const attachments = attachmentsByScope.get(scopeKey.trim());
    return attachments ? [attachments] : [];
  });
  return lists.length > 1 ? lists.flat() : (lists[0] ?? none);
}
