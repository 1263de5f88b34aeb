import { isImeComposingKeyboardEvent } from "@/ui/keyboard/is-ime-composing";
import type { ComposerKeyPress } from "./composer-input-snapshot";

interface KeyPressContext {
  /** Whether Enter sends; otherwise it is a new line. */
  isSubmitOnEnter: boolean;
  /** When true, nothing can be sent now. */
  isBlocked: boolean;
  /** Whether there is a choice between sending and queueing. */
  canQueue: boolean;
  /** The owner's, which is asked first: it answers true when it took the key. */
  onKeyPress?: ((event: ComposerKeyPress) => boolean) | undefined;
  getInputSnapshot: () => ComposerKeyPress["input"];
  runDefaultAction: () => void;
  runAlternateAction: () => unknown;
}

/** As much of a page's event as it takes. */
export interface PageKeyEvent {
  key: string;
  keyCode: number;
  isComposing: boolean;
  shiftKey: boolean;
  metaKey: boolean;
  ctrlKey: boolean;
  /** The key is held down. */
  repeat: boolean;
  preventDefault: () => void;
}

/** What a key does in a message on a page. While nothing can be sent, Enter makes a new line. */
export function handleMessageKeyPress(event: PageKeyEvent, context: KeyPressContext): void {
  if (isImeComposingKeyboardEvent(event)) return;
  const preventDefault = () => event.preventDefault();
  if (context.onKeyPress?.({ key: event.key, preventDefault, input: context.getInputSnapshot() })) return;
  if (event.key !== "Enter" || !context.isSubmitOnEnter || event.shiftKey || context.isBlocked) return;
  preventDefault();
  // A key that repeats is still held down from a press that was meant for something else, such as choosing a command
  // from the list, or opening what has the focus now.
  if (event.repeat) return;
  if ((event.metaKey || event.ctrlKey) && context.canQueue) context.runAlternateAction();
  else context.runDefaultAction();
}
