/*
 * Gathers the props that a composer takes from its place: server and workspace come from the pane
 * around it, text and attachments from the draft that the caller hands in. The hook holds no state
 * of its own, so edits go straight to the draft's functions. The result is checked against a
 * partial set of props, so one that is left out raises no type error here.
 */
import { useMemo } from "react";
import type { ComposerProps } from "@/composer/composer-props";
import { openWorkspaceChanges } from "@/panels/open-targets/open-workspace-target";
import { usePaneContext, usePaneFocus } from "@/panels/panes/pane-context";
import { useTakesKeyboard } from "@/panels/panes/use-takes-keyboard";
import type { useInputDraft } from "@/providers/form/use-input-draft";
import { returnToDraft } from "@/session/drafts/return-to-draft";
import {
  buildDraftWorkspaceAttachmentScopeKey,
  buildWorkspaceAttachmentScopeKey,
} from "@/session/workspace-attachments/scope-key";
import { buildWorkspaceKey } from "@/session/workspace-identity";
import { useSettings } from "@/ui/settings/use-settings";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";

interface ChatDraft {
  cwd: string;
  /**
   * Has to name the same draft as `draft`: edits go through that one, returned messages through
   * this key.
   */
  draftKey: string;
  draft: ReturnType<typeof useInputDraft>;
  /** Of an agent that does not exist yet: what was put beside this draft alone. */
  draftId?: string;
}

/** What all composers in a workspace's tabs have in common: their draft, and what the workspace puts beside it. */
export function useChatComposer({ cwd, draftKey, draft, draftId }: ChatDraft) {
  const { serverId, workspaceId } = usePaneContext();
  const { isInteractive } = usePaneFocus();
  const takesKeyboard = useTakesKeyboard();
  const isCompact = useIsCompactFormFactor();
  const preferences = useSettings(({ openInSidePane }) => openInSidePane);
  // The array stays the same between renders until one of its parts changes. With a draftId it
  // holds two keys, the draft's first; without one, the workspace's alone.
  const attachmentScopeKeys = useMemo(
    () => [
      ...(draftId === undefined ? [] : [buildDraftWorkspaceAttachmentScopeKey(draftId)]),
      buildWorkspaceAttachmentScopeKey({ serverId, workspaceId, cwd }),
    ],
    [draftId, serverId, workspaceId, cwd],
  );
  return {
    serverId,
    workspaceId,
    cwd,
    isPaneFocused: isInteractive,
    textSource: draft.textSource,
    onChangeText: draft.editText,
    textReplacement: draft.textReplacement,
    attachments: draft.attachments,
    onChangeAttachments: draft.setAttachments,
    attachmentScopeKeys,
    onOpenWorkspaceAttachment({ kind }) {
      // Attachments of other kinds open nothing from here.
      if (kind !== "review") return;
      const workspaceKey = buildWorkspaceKey({ serverId, workspaceId });
      openWorkspaceChanges({ isCompact, workspaceKey, checkout: { serverId, cwd, isGit: true }, preferences });
    },
    clearDraft: draft.clear,
    // Bound to this draft's key, so the composer need not know where an unsent message belongs.
    onReturnUnsent: (unsent, returned) => returnToDraft(draftKey, unsent, returned),
    autoFocus: takesKeyboard,
    autoFocusKey: String(draft.attachmentFocusRequestId),
  } satisfies Partial<ComposerProps>;
}
