import type { TextSelection } from "@/ui/text-input/editing-text-input-props";
import type { ComposerInputSnapshot } from "./composer-input-snapshot";
import type { MessageInputKeyboardAction } from "./message-input-action";

/** What drives a message input. */
export interface MessageInputHandle {
  focus: () => void;
  blur: () => void;
  getText: () => string;
  getInputSnapshot: () => ComposerInputSnapshot;
  /** The owner of the text hears of it, as of typing. */
  replaceText: (text: string, selection?: TextSelection) => void;
  /** Answers true when there was something to do. */
  runKeyboardAction: (action: MessageInputKeyboardAction) => boolean;
  /** Whether the keyboard is in the field. Always false on a phone, where it is not needed. */
  isFocused: () => boolean;
}
