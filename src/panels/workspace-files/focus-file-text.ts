import type { KeyboardAction, KeyboardActionDispatcher } from "@/ui/keyboard/keyboard-action-dispatcher";
import { focusWithRetries } from "@/ui/keyboard/focus-with-retries";

/** "file-text.focus": the text of the file in the pane in use, if it is this one and has been read. */
export interface FocusFileTextAction extends KeyboardAction {
  path: string;
}

/** For whoever has just opened the file by keyboard: it may take a moment to come. */
export function focusFileText({ dispatch }: KeyboardActionDispatcher, path: string): void {
  const action: FocusFileTextAction = { id: "file-text.focus", scope: "workspace", path };
  let isTaken = false;
  focusWithRetries({
    focus() {
      isTaken = dispatch(action);
    },
    isFocused: () => isTaken,
    deferInitialAttempt: true,
  });
}
