/*
 * Checks which action a key leads to, and whether it counts as taken. Each row calls `press` with
 * the actions that are possible at that moment, while the table is being built; the test body only
 * compares the outcome. An outcome is the answer of the dispatcher followed by what was done, in
 * order.
 */
import { expect, test } from "vitest";
import type { MessageInputKeyboardAction } from "../message-input/message-input-action";
import { dispatchComposerKeyboardAction } from "./composer-keyboard-action";

type Doing = MessageInputKeyboardAction | "stop" | "focus";

/** Which of several things that could be done a key does, and whether it counts as taken. */
function press(id: string, possible: Doing[], hasOpenList = false) {
  const done: Doing[] = [];
  const run = (doing: Doing) => {
    // An action that is not possible leaves no trace and answers false, which is what makes the
    // dispatcher try the next one.
    if (possible.includes(doing)) done.push(doing);
    return possible.includes(doing);
  };
  const isTaken = dispatchComposerKeyboardAction(
    { id, scope: "message-input" },
    { runInputAction: run, focusInput: () => run("focus"), hasOpenList, cancelAgent: () => run("stop") },
  );
  return [isTaken, ...done];
}

// `toEqual` compares whole arrays, so an action too many fails a row. With both "stop" and
// "dictation-cancel" possible, [true, "dictation-cancel"] shows that the agent was left running.
test.each<[string, unknown, unknown]>([
  ["Escape stops the agent", press("agent.interrupt", ["stop"]), [true, "stop"]],
  ["after the dictation", press("agent.interrupt", ["stop", "dictation-cancel"]), [true, "dictation-cancel"]],
  ["or only closes the list", press("agent.interrupt", ["stop"], true), [false]],
  ["Enter is left to the field", press("message-input.dictation-confirm", []), [false]],
  ["Space presses buttons, unless somebody talks", press("message-input.voice-mute-toggle", []), [false]],
  ["and then it mutes", press("message-input.voice-mute-toggle", ["voice-mute-toggle"]), [true, "voice-mute-toggle"]],
  ["Ctrl+D is never the browser's", press("message-input.dictation-toggle", []), [true]],
  ["what is not for composers goes on", press("message-input.mode-cycle", ["focus"]), [false]],
])("%s", (_, outcome, expected) => {
  expect(outcome).toEqual(expected);
});
