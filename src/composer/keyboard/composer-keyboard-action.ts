import type { KeyboardAction } from "@/ui/keyboard/keyboard-action-dispatcher";
import type { MessageInputKeyboardAction } from "../message-input/message-input-action";

/** The actions that the field carries out, by their ids. */
const inputActions = new Map<string, MessageInputKeyboardAction>([
  ["message-input.send", "send"],
  ["message-input.dictation-toggle", "dictation-toggle"],
  ["message-input.dictation-cancel", "dictation-cancel"],
  ["message-input.dictation-confirm", "dictation-confirm"],
  ["message-input.voice-toggle", "voice-toggle"],
  ["message-input.voice-mute-toggle", "voice-mute-toggle"],
]);

export const COMPOSER_KEYBOARD_ACTIONS = ["agent.interrupt", "message-input.focus", ...inputActions.keys()];

interface ComposerKeyboardContext {
  /** Answers true when there was something to do. */
  runInputAction: (action: MessageInputKeyboardAction) => boolean;
  focusInput: () => void;
  /** Something lies open above the field that Escape closes. */
  hasOpenList: boolean;
  /** Answers true when there was something to stop, and a way to say so. */
  cancelAgent: () => boolean;
}

/**
 * Carries out what a key asked of the active composer. False when there was nothing to do: these are keys like Escape, Enter
 * and Space, which mean something else everywhere else.
 */
export function dispatchComposerKeyboardAction({ id }: KeyboardAction, context: ComposerKeyboardContext): boolean {
  if (id === "agent.interrupt") {
    return context.runInputAction("dictation-cancel") || (!context.hasOpenList && context.cancelAgent());
  }
  if (id === "message-input.focus") {
    context.focusInput();
    return true;
  }
  const action = inputActions.get(id);
  if (!action) return false;
  const isDone = context.runInputAction(action);
  // With a modifier they mean nothing else, and the browser must not take them for its own.
  return isDone || action === "dictation-toggle" || action === "voice-toggle";
}
