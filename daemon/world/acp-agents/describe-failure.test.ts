import { RequestError } from "@agentclientprotocol/sdk";
import { expect, test } from "vitest";
import { isSessionLost } from "./describe-failure.ts";

const fail = (details: string) => RequestError.internalError({ details });

test.each([
  ["its id is unknown", true, RequestError.resourceNotFound("s1")],
  ["a file is missing", false, RequestError.resourceNotFound("file:///notes.txt")],
  ["it is unknown", true, fail("Session not found")],
  ["its program was killed", true, fail("Claude Code process terminated by signal SIGKILL")],
  ["its program is gone", true, fail("ProcessTransport is not ready for writing")],
  ["the model does not answer", false, fail("API Error: 529 Overloaded")],
])("an agent has lost its session, or not: %s", (_why, isLost, error) => {
  expect(isSessionLost(error, "s1")).toBe(isLost);
});
