/*
 * Checks what Enter and the send button do with a message, depending on what the agent is doing.
 * The first test goes through press(), which hands the real key handler a made-up event and
 * situation, lets the real send actions choose between two recording handlers, and boils the
 * result down to one word. The second feeds the state from computeSendButtonState into
 * resolveSubmitAccessibilityLabel and compares the English labels.
 */
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import { i18n } from "@/i18n/i18n";
import { handleMessageKeyPress } from "./key-press";
import type { SendBehavior } from "./message-submission";
import {
  computeSendButtonState,
  resolveActiveSendBehavior,
  resolveSubmitAccessibilityLabel,
  runAlternateSendAction,
  runDefaultSendAction,
} from "./send-actions";

interface Situation {
  isAgentRunning?: boolean;
  behavior?: SendBehavior;
  waitsForPermission?: boolean;
  canQueue?: boolean;
  isBlocked?: boolean;
  isCompact?: boolean;
  /** The autocomplete list wants the key. */
  isTaken?: boolean;
}

/** Presses a key in a message, and tells what became of it: "types" is what the field does by itself. */
function press(key: Partial<KeyboardEvent>, situation: Situation): string {
  // Unless a row says otherwise, the agent is running, is steered and has a queue. Where canQueue
  // is false, onQueue has to become undefined: the actions compare it with undefined alone, so a
  // plain false would count as a queue.
  const { isAgentRunning = true, behavior = "steer", canQueue = true } = situation;
  const outcome: string[] = [];
  const actions = {
    defaultSendBehavior: resolveActiveSendBehavior(behavior, situation.waitsForPermission ?? false),
    isAgentRunning,
    onQueue: canQueue || undefined,
    handleSendMessage: () => outcome.push("sends"),
    handleQueueMessage: () => outcome.push("queues"),
  };
  // A plain Enter. The row's own fields are spread last and so replace these.
  const event = {
    key: "Enter",
    isComposing: false,
    keyCode: 13,
    shiftKey: false,
    metaKey: false,
    ctrlKey: false,
    repeat: false,
    ...key,
  };
  let isTyped = true;
  handleMessageKeyPress(
    { ...event, preventDefault: () => (isTyped = false) },
    {
      isSubmitOnEnter: !situation.isCompact,
      isBlocked: situation.isBlocked ?? false,
      canQueue: isAgentRunning && canQueue,
      onKeyPress({ preventDefault }) {
        if (situation.isTaken) preventDefault();
        return situation.isTaken ?? false;
      },
      getInputSnapshot: () => ({ text: "", selection: { start: 0, end: 0 } }),
      runDefaultAction: () => runDefaultSendAction(actions),
      runAlternateAction: () => runAlternateSendAction(actions),
    },
  );
  // Typing is looked at first, so an action that ran without preventDefault would still read as
  // "types". No action gives an empty join, which becomes "nothing"; two would give both words
  // with a comma.
  return isTyped ? "types" : outcome.join() || "nothing";
}

// In the third row "queue" with a pending permission resolves to "interrupt", so the default
// action sends although the agent runs and has a queue. A modifier with an idle agent must end in
// the default action, since the alternate one would queue.
test.each<[string, Partial<KeyboardEvent>, Situation, string]>([
  ["Enter sends", {}, {}, "sends"],
  ["with the other behavior it waits", {}, { behavior: "queue" }, "queues"],
  ["but not for an agent that waits itself", {}, { behavior: "queue", waitsForPermission: true }, "sends"],
  ["nor for one that has time", {}, { behavior: "queue", isAgentRunning: false }, "sends"],
  ["nor where there is no queue", {}, { behavior: "queue", canQueue: false }, "sends"],
  ["a modifier does the other one of the two", { ctrlKey: true }, {}, "queues"],
  ["whichever that is", { metaKey: true }, { behavior: "queue" }, "sends"],
  ["if there is a choice", { ctrlKey: true }, { isAgentRunning: false }, "sends"],
  ["Shift+Enter is a new line", { shiftKey: true }, {}, "types"],
  ["so is Enter in a small window", {}, { isCompact: true }, "types"],
  ["and while nothing can be sent", {}, { isBlocked: true }, "types"],
  ["one that is held down has done its work", { repeat: true }, {}, "nothing"],
  ["the list goes first", {}, { isTaken: true }, "nothing"],
  ["after the input method", { isComposing: true }, { isTaken: true }, "types"],
  ["in Safari too", { keyCode: 229 }, { isTaken: true }, "types"],
])("%s", (_, key, situation, outcome) => {
  expect(press(key, situation)).toBe(outcome);
});

test("the button says what a press does to the agent", () => {
  const stop = vi.fn<() => void>();
  const nameOf = (defaultSendBehavior: SendBehavior, isAgentRunning: boolean, isSubmitLoading = false) => {
    const button = { disabled: false, isSubmitDisabled: false, isSubmitLoading, onSubmitLoadingPress: stop };
    const state = { defaultSendBehavior, isAgentRunning, onQueue: true };
    const label = { ...state, ...computeSendButtonState({ ...button, ...state }), t: i18n.t };
    return resolveSubmitAccessibilityLabel(label);
  };
  expect([nameOf("steer", false), nameOf("steer", true), nameOf("interrupt", true)]).toEqual([
    "Send message",
    "Send and steer",
    "Send and interrupt",
  ]);
  // A submit that is loading and has a stop handler makes the button pressable meanwhile, and that
  // label is chosen ahead of the others.
  expect([nameOf("queue", true), nameOf("steer", true, true)]).toEqual(["Queue message", "Interrupt agent"]);
});
