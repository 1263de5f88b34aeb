import { expect, test } from "vitest";
import { describePermission } from "./permissions.ts";

test("a request says what the agent wants, and not what its answers are called in its code", () => {
  const text = [
    "It needs the network.\nProposed Amendment: npm\ntest",
    "Network Approval Context: example.org",
    "Available Decisions: Approved\nAbort",
  ].join("\n");
  const toolCall = {
    toolCallId: "1",
    title: "npm test",
    content: [{ type: "content", content: { type: "text", text } }],
  };
  const request = { sessionId: "1", toolCall, options: [] } as Parameters<typeof describePermission>[0];
  const call = { name: "shell" } as Parameters<typeof describePermission>[1];
  expect(describePermission(request, call).description).toBe(
    "It needs the network.\nNetwork Approval Context: example.org",
  );
});
