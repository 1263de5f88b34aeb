/*
 * Plays a scripted turn that fills a timeline with samples: eleven tool calls of different kinds,
 * each as running, completed, failed and canceled, then notices, an error, a compaction, a plugin
 * item and a subagent's reads. Nothing is really run; the details come from the two tables. The
 * eleven running calls are told first and keep their ids, while the settled ones get fresh ids. So
 * the first group stays open through the whole turn, until the last step tells the same ids again
 * as completed.
 */
import { newId } from "../../src/base/random.ts";
import type { ToolCallDetail } from "../../src/protocol/tool-call-detail.ts";
import type { Script } from "../world/agents/turn.ts";

/**
 * Only text for the worktree_setup sample; no step here opens or creates this folder.
 */
const worktree = "/home/mara/worktrees/csv-export";

/** One call of each kind, by the tool's name. */
const calls: readonly [string, ToolCallDetail][] = [
  [
    "worktree_setup",
    {
      type: "worktree_setup",
      worktreePath: worktree,
      branchName: "csv-export",
      log: "added 12 packages in 2s\n",
      commands: [
        {
          index: 1,
          command: "npm ci",
          cwd: worktree,
          log: "added 12 packages in 2s\n",
          status: "completed",
          exitCode: 0,
        },
        { index: 2, command: "npm test", cwd: worktree, log: "", status: "running", exitCode: null },
      ],
    },
  ],
  ["Bash", { type: "shell", command: "git log --oneline -3", output: "a41c9e2 Say who owes whom\n", exitCode: 0 }],
  ["Read", { type: "read", filePath: "src/money.js", content: "// Amounts are whole cents everywhere.\n", limit: 1 }],
  ["Edit", { type: "edit", filePath: "src/tip.js", oldString: "/ 50) * 50", newString: "/ 100) * 100" }],
  ["Write", { type: "write", filePath: "receipts/sunday.txt", content: "Brunch  42.00  Ana, Ben\n" }],
  [
    "Grep",
    {
      type: "search",
      query: "formatAmount",
      toolName: "grep",
      filePaths: ["src/money.js", "src/settle.js"],
      numFiles: 2,
    },
  ],
  ["WebFetch", { type: "fetch", url: "https://example.org/tipping", result: "Ten percent is usual.", code: 200 }],
  [
    "Task",
    {
      type: "sub_agent",
      subAgentType: "reviewer",
      description: "Review the change",
      log: "Read src/split.js\n",
      actions: [{ index: 1, toolName: "Read", summary: "src/split.js" }],
    },
  ],
  ["remember", { type: "plain_text", label: "Remembered", text: "Amounts are whole cents.", icon: "brain" }],
  ["plan", { type: "plan", text: "1. Round down.\n2. Hand out the rest." }],
  ["mcp__tracker__close_issue", { type: "unknown", input: { issue: 12, reason: "mended" }, output: { closed: true } }],
];

/** Tools that the app knows by name. */
const known: readonly [string, ToolCallDetail][] = [
  ["speak", { type: "unknown", input: "The cent is back where it belongs.", output: null }],
  ["mcp__ruvak__list_agents", { type: "unknown", input: {}, output: { agents: 5 } }],
];

/** Shows each kind of tool call in each status, and whatever else can stand in a timeline. */
export const showEveryCall: Script = async (turn) => {
  // The ids are made once and kept in this list, because the last step has to name the same calls
  // again. With a fresh id there, the running calls would never be told as ended.
  const open = calls.map(([name, detail]) => ({ type: "tool_call" as const, callId: newId(), name, detail }));
  for (const call of open) turn.tell({ ...call, status: "running", error: null });
  for (const [name, detail] of calls) {
    // The id is left out on purpose: each of the three lines below adds its own, so they stand as
    // three calls and not as three states of one. Eleven entries give 33 settled calls.
    const call = { type: "tool_call" as const, name, detail };
    await turn.pause(300);
    turn.tell({ ...call, callId: newId(), status: "completed", error: null });
    turn.tell({ ...call, callId: newId(), status: "failed", error: { message: "The tool gave up after 30 seconds." } });
    turn.tell({ ...call, callId: newId(), status: "canceled", error: null });
  }
  for (const [name, detail] of known) {
    turn.tell({ type: "tool_call", callId: newId(), name, detail, status: "completed", error: null });
  }
  turn.tell({ type: "notification", level: "info", message: "The model was switched to Sonnet." });
  turn.tell({ type: "notification", level: "warning", message: "The context window is nearly full." });
  turn.tell({ type: "notification", level: "error", message: "The tracker can't be reached." });
  turn.tell({ type: "error", message: "A hook failed: exit code 2." });
  // Told twice with the same trigger and preTokens, so that only the status differs; the pause in
  // between leaves time to see the loading state.
  turn.tell({ type: "compaction", status: "loading", trigger: "manual", preTokens: 181_000 });
  await turn.pause(3000);
  turn.tell({ type: "compaction", status: "completed", trigger: "manual", preTokens: 181_000 });
  turn.tell({ type: "plugin", id: "coverage", pluginId: "coverage", kind: "summary", version: 1, data: { lines: 94 } });
  // More than comes at once when one looks at what a subagent did.
  await turn.delegate({ title: "Read all receipts", description: "Do they add up?" }, async (work) => {
    for (let number = 1; number <= 50; number += 1) {
      const detail: ToolCallDetail = { type: "read", filePath: `receipts/${number}.txt` };
      work.tell({ type: "tool_call", callId: newId(), name: "Read", detail, status: "completed", error: null });
      await work.pause(50);
    }
    return "All fifty add up.";
  });
  await turn.think("That is everything that can stand here.");
  await turn.say("Each kind of tool call in each status. Those on top go on for a while longer.");
  await turn.pause(20_000);
  // Ends them from the last to the first: the tracker call goes first and worktree_setup last.
  // toReversed gives a copy, so the list itself keeps its order.
  for (const call of open.toReversed()) turn.tell({ ...call, status: "completed", error: null });
};
