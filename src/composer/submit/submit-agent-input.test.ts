import { expect, test, vi } from "vitest";
import { submitAgentInput, type AgentInputSubmission } from "./submit-agent-input";

/** Submits, and tells in order what the step has called. */
async function submit(given: Partial<AgentInputSubmission> & { failure?: unknown }) {
  const calls: unknown[] = [];
  const say =
    (name: string) =>
    (...args: unknown[]) =>
      void calls.push([name, ...args]);
  const result = await submitAgentInput({
    message: " hello ",
    attachments: [],
    hasExternalContent: false,
    allowEmptySubmit: false,
    submitBehavior: "clear",
    isAgentRunning: false,
    canSubmit: true,
    queueMessage: say("queue"),
    submitMessage: async ({ text }) => {
      calls.push(["send", text]);
      if ("failure" in given) throw given.failure;
    },
    clearDraft: say("end draft"),
    setUserInput: say("text"),
    setAttachments: vi.fn<() => void>(),
    setSendError: say("error"),
    setIsProcessing: say("busy"),
    onSubmitError: say("failed"),
    ...given,
  });
  return { result, calls };
}

const failure = new Error("No.");
const sending = [
  ["error", null],
  ["busy", true],
];

test.each([
  ["blank text goes nowhere", { message: " \n" }, "noop", []],
  ["without a way to send the input keeps its text", { canSubmit: false }, "noop", []],
  [
    "an empty message is sent where that is allowed",
    { message: " ", allowEmptySubmit: true, submitBehavior: "preserve-and-lock" },
    "submitted",
    [...sending, ["send", ""], ["end draft", "sent"], ["busy", false]],
  ],
  [
    "the input is empty before the message is on its way",
    {},
    "submitted",
    [["text", ""], ...sending, ["send", "hello"], ["end draft", "sent"], ["busy", false]],
  ],
  [
    "for an agent at work it waits",
    { isAgentRunning: true },
    "queued",
    [
      ["queue", { text: "hello", attachments: [] }],
      ["text", ""],
    ],
  ],
  [
    "unless it is to be sent now; what fails comes back",
    { isAgentRunning: true, forceSend: true, failure },
    "failed",
    [
      ["text", ""],
      ...sending,
      ["send", "hello"],
      ["failed", failure],
      ["text", "hello"],
      ["error", "No."],
      ["busy", false],
    ],
  ],
  [
    "a locked input is left alone, and a failure without words gets some",
    { submitBehavior: "preserve-and-lock", failure: 1, failedToSendMessage: "Failed" },
    "failed",
    [...sending, ["send", "hello"], ["failed", 1], ["error", "Failed"], ["busy", false]],
  ],
] as const)("%s", async (_, given, result, calls) => {
  expect(await submit(given)).toEqual({ result, calls });
});
