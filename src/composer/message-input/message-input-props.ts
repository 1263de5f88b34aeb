import type { ReactNode, Ref } from "react";
import type { HostInstance, StyleProp, ViewStyle } from "react-native";
import type { DaemonClient } from "@/client/daemon-client";
import type { PickedImage } from "@/device/picked-files";
import type { DraftTextReplacement } from "@/providers/form/input-draft";
import type { ComposerAttachment } from "@/session/composer-attachment";
import type { TextSelection } from "@/ui/text-input/editing-text-input-props";
import type { AttachmentMenuItem } from "./attachment-menu";
import type { ComposerKeyPress } from "./composer-input-snapshot";
import type { ComposerInputMode } from "./composer-input-mode";
import type { MessageInputHandle } from "./message-input-handle";
import type { MessageSubmission, SendBehavior } from "./message-submission";
import type { TextSource } from "./text-source";

export interface MessageInputProps {
  ref?: Ref<MessageInputHandle>;

  /** What the field starts with, and what a read-only one shows. */
  textSource: TextSource;
  /** Hears of all that is typed, and of nothing that `textReplacement` brings. */
  onChangeText: (text: string) => void;
  textReplacement: DraftTextReplacement;
  inputMode: ComposerInputMode;
  readOnly: boolean;
  placeholder?: string | undefined;

  /** The owner empties the input when it takes the message. */
  onSubmit: (submission: MessageSubmission) => void;
  /** Without it nothing can wait for the agent. */
  onQueue?: ((submission: MessageSubmission) => void) | undefined;
  defaultSendBehavior: SendBehavior;
  isAgentRunning: boolean;
  /** There is something to send that is neither text nor an attachment. */
  hasExternalContent: boolean;
  allowEmptySubmit: boolean;
  isSubmitDisabled: boolean;
  /** Something is under way that a message has to wait for. */
  isSubmitLoading: boolean;
  /** Lets the send button stop what is under way. */
  onSubmitLoadingPress?: (() => void) | undefined;
  submitButtonAccessibilityLabel?: string | undefined;
  submitButtonTestID?: string | undefined;
  submitIcon: "arrow" | "return";
  /** A word on the send button. */
  submitLabel?: string | undefined;
  /** When true, no control of the composer works. */
  disabled: boolean;
  /** The composer only waits for its attachments. A press then sends the message as soon as they are there. */
  isOnlyUploading: boolean;
  /** Also while it is disabled, a text can be written. */
  isEditable: boolean;

  attachments: readonly ComposerAttachment[];
  cwd: string;
  attachmentMenuItems: readonly AttachmentMenuItem[];
  attachButtonRef?: Ref<HostInstance> | undefined;
  onPasteImages?: ((images: PickedImage[]) => void) | undefined;

  client: DaemonClient | null;
  isConnected: boolean;
  /** When true, there is only room for what is needed most. */
  isCompactLayout: boolean;
  /** Whom a spoken conversation is with. */
  voiceServerId?: string | undefined;
  voiceAgentId?: string | undefined;

  /** Takes the focus where no keyboard comes up with it, and again whenever `autoFocusKey` changes. */
  autoFocus: boolean;
  autoFocusKey: string;
  /** Asked before the field for every key, on pages. Answers true when it took the key. */
  onKeyPress?: ((event: ComposerKeyPress) => boolean) | undefined;
  onSelectionChange?: ((selection: TextSelection) => void) | undefined;
  onFocusChange?: ((isFocused: boolean) => void) | undefined;
  onHeightChange?: ((height: number) => void) | undefined;

  /** Above the text, in the same frame. */
  attachmentSlot?: ReactNode;
  leftContent?: ReactNode;
  beforeVoiceContent?: ReactNode;
  rightContent?: ReactNode;
  /** In the send button's place while the agent is at work and there is nothing to send. */
  activeActionContent?: ReactNode;
  inputWrapperStyle?: StyleProp<ViewStyle>;
}
