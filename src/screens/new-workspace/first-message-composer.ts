import type { ComposerProps } from "@/composer/composer-props";
import type { useAgentInputDraft } from "@/providers/form/use-agent-input-draft";
import { returnToDraft } from "@/session/drafts/return-to-draft";

interface Options {
  draftKey: string;
  draft: ReturnType<typeof useAgentInputDraft>;
  /** The workspace is being made. */
  isPending: boolean;
}

/** What a composer is given that takes the first message of a workspace. The message stays in it until an agent has it. */
export function buildFirstMessageComposer({ draftKey, draft, isPending }: Options) {
  const { agentControls, commandDraftConfig } = draft.composerState;
  return {
    agentId: draftKey,
    isPaneFocused: true,
    textSource: draft.textSource,
    onChangeText: draft.editText,
    textReplacement: draft.textReplacement,
    attachments: draft.attachments,
    onChangeAttachments: draft.setAttachments,
    clearDraft: () => {},
    onReturnUnsent: (unsent) => returnToDraft(draftKey, unsent),
    isSubmitLoading: isPending,
    submitBehavior: "preserve-and-lock",
    blurOnSubmit: true,
    autoFocus: true,
    commandDraftConfig,
    draftAgentControls: { ...agentControls, disabled: isPending },
  } satisfies Partial<ComposerProps>;
}
