import type { StyleProp, ViewStyle } from "react-native";
import type { ComponentProps } from "react";
import type { DraftAgentControls } from "@/providers/controls/draft-agent-controls";
import type { DraftTextReplacement } from "@/providers/form/input-draft";
import type { DraftCommandConfig } from "@/protocol/provider-messages";
import type { ForgeSearchItem } from "@/protocol/pull-request-messages";
import type { ComposerAttachment, UserComposerAttachment, WorkspaceAttachment } from "@/session/composer-attachment";
import type { DraftInput } from "@/session/drafts/draft-record";
import type { ClientSlashCommand } from "./autocomplete/slash-commands";
import type { ComposerInputMode } from "./message-input/composer-input-mode";
import type { TextSource } from "./message-input/text-source";

export interface ComposerMessage {
  text: string;
  attachments: readonly ComposerAttachment[];
}

export interface SubmittedMessage extends ComposerMessage {
  cwd: string;
  /**
   * Puts the message back into the draft. `id` is the one under which the device still keeps it. Who has no such id
   * need not call this: when sending fails, the message comes back by itself.
   */
  takeBack: (id: string) => Promise<unknown>;
}

type UserAttachments = readonly UserComposerAttachment[];

export interface ComposerProps {
  serverId: string;
  /** Whom the message is for. What creates an agent gives a key of its own draft. */
  agentId: string;
  workspaceId?: string | undefined;
  cwd: string;
  /** The app's keyboard shortcuts are meant for this composer. */
  isPaneFocused: boolean;

  // The draft, as `useInputDraft` gives it.
  textSource: TextSource;
  onChangeText: (text: string) => void;
  textReplacement: DraftTextReplacement;
  attachments: UserAttachments;
  onChangeAttachments: (next: UserAttachments | ((current: UserAttachments) => UserAttachments)) => void;
  /** Where other parts of the workspace put what is to be sent along. */
  attachmentScopeKeys?: readonly string[] | undefined;
  onOpenWorkspaceAttachment?: ((attachment: WorkspaceAttachment) => void) | undefined;
  /** The text speaks of a change request that it did not speak of before. */
  onForgeChangeRequestDetected?: (() => void) | undefined;
  onForgeChangeRequestAutoAttach?: ((item: ForgeSearchItem) => void) | undefined;
  /** Sends nothing before it is known what the text names by its address. */
  waitForForgeAutoAttachOnSubmit?: boolean;
  clearDraft: (lifecycle: "sent") => void;
  /**
   * Puts a message that was not sent before what has been typed since, also when this composer is gone by then. `returned` are
   * the ids under which the device still has it.
   */
  onReturnUnsent: (unsent: DraftInput, returned?: readonly string[]) => Promise<void>;

  /** Takes the message in the agent's stead. */
  onSubmitMessage?: ((message: SubmittedMessage) => Promise<unknown>) | undefined;
  /** Runs the app's own commands. Without it they are messages like any other. */
  onClientSlashCommand?: ((command: ClientSlashCommand) => Promise<unknown>) | undefined;
  /** What an agent that does not exist yet will run on: its commands follow from it. */
  commandDraftConfig?: DraftCommandConfig | undefined;
  hasExternalContent?: boolean;
  allowEmptySubmit?: boolean;
  /** The owner is busy with a message. */
  isSubmitLoading?: boolean;
  /** The next message can be written while the owner is busy. */
  takesTextMeanwhile?: boolean;
  submitBehavior?: "clear" | "preserve-and-lock";
  blurOnSubmit?: boolean;
  submitButtonAccessibilityLabel?: string | undefined;
  submitButtonTestID?: string | undefined;
  submitIcon?: "arrow" | "return";
  submitLabel?: string | undefined;

  /** Called with every message, before anything is sent. */
  onMessageSent?: (() => void) | undefined;
  onAttentionInputFocus?: (() => void) | undefined;
  /** The agent has a message. */
  onAttentionPromptSend?: (() => void) | undefined;
  onComposerHeightChange?: ((height: number) => void) | undefined;
  /** Receives what brings the focus into the field. */
  onFocusInput?: ((focus: () => void) => void) | undefined;

  /** The field takes the focus. Where it is not to, Escape stops the agent only for whoever types in the field. */
  autoFocus?: boolean;
  /** With each new value the field takes the focus again. */
  autoFocusKey?: string | undefined;
  inputMode?: ComposerInputMode;
  readOnly?: boolean;
  placeholder?: string | undefined;
  inputWrapperStyle?: StyleProp<ViewStyle>;
  isCompactLayout?: boolean | undefined;

  /** What an agent will run on that is yet to be made. Of one that is there, the composer finds out by itself. */
  draftAgentControls?: ComponentProps<typeof DraftAgentControls> | undefined;
}
