import { expect, test } from "vitest";
import { parseSubAgentLog } from "./sub-agent-log";

test("a sub-agent's log is parted into what it did and the rest", () => {
  expect(parseSubAgentLog("\n[Read] src/a.ts \n\n  plain\n [ Think ]\n[x]glued\n[ ]\n[]")).toEqual({
    actions: [
      { index: 1, toolName: "Read", summary: "src/a.ts" },
      { index: 2, toolName: "Think" },
    ],
    remainingLog: "  plain\n[x]glued\n[ ]\n[]",
  });
});
