/*
 * Checks the strict schema for timeline items, then the tolerant one that keeps what it can't
 * read. Cases spread a shared base value and override a field or two, so each one isolates a
 * single rule.
 */
import { expect, test } from "vitest";
import { AgentPermissionRequestPayloadSchema } from "./agent-permissions.ts";
import { AgentTimelineItemPayloadSchema, ToldTimelineItemSchema } from "./timeline-items.ts";

const detail = { type: "plan", text: "" };
const call = { type: "tool_call", callId: "c", name: "n", detail, status: "completed", error: null };
/**
 * Has no `log`: the case in the table adds one, and the test of the missing log relies on its
 * absence.
 */
const command = { index: 1, command: "c", cwd: "/", status: "running", exitCode: null };
const setup = { type: "worktree_setup", worktreePath: "/", branchName: "b", log: "" };
const data = { any: [null, { thing: 1 }] };
/**
 * The fractional version is deliberate: an item takes any number, while a request to append one
 * wants a whole number from 1.
 */
const plugin = { type: "plugin", id: "i", pluginId: "notes", kind: "k", version: 0.5 };

// Only a failed call may have an error, and it must have one; false and "" count, null doesn't. An
// exit code may be null in a setup command, but not undefined.
test.each([
  ["a failed call with false as its error", { ...call, status: "failed", error: false }, true],
  ["a failed call with an empty error", { ...call, status: "failed", error: "" }, true],
  ["a failed call with a null error", { ...call, status: "failed" }, false],
  ["a completed call with an error", { ...call, error: "e" }, false],
  ["an unclassified call", { ...call, detail: { type: "unknown", input: null, output: data }, metadata: data }, true],
  ["an unclassified call without output", { ...call, detail: { type: "unknown", input: null } }, false],
  ["a shell call whose exit is unknown", { ...call, detail: { type: "shell", command: "c", exitCode: null } }, true],
  [
    "a setup command without an exit code",
    { ...call, detail: { ...setup, commands: [{ ...command, log: "", exitCode: undefined }] } },
    false,
  ],
  ["a plugin's item", { ...plugin, data }, true],
  ["a plugin's item without data", plugin, true],
  ["an item of no plugin", { ...plugin, pluginId: "" }, false],
])("%s: valid %s", (_, item, valid) => {
  // Compares the data and not just the success, so a valid item must also come through with no key
  // stripped. A failed parse has no `data`, hence undefined.
  expect(AgentTimelineItemPayloadSchema.safeParse(item).data).toEqual(valid ? item : undefined);
});

test("a setup command's log may be missing", () => {
  const item = AgentTimelineItemPayloadSchema.parse({ ...call, detail: { ...setup, commands: [command] } });
  expect(item).toMatchObject({ detail: { commands: [{ log: "" }] } });
});

test("what a newer host tells stays as it came, and of a call that is new its name and its state are shown", () => {
  const later = { type: "later", text: "t" };
  const unreadable = { type: "unreadable", told: later };
  // Reading twice equals reading once: a wrapped item is unwrapped before it is tried again, so
  // wrappers don't nest.
  expect([later, unreadable].map((item) => ToldTimelineItemSchema.parse(item))).toEqual([unreadable, unreadable]);
  // Once the wrapped item can be read, the wrapper disappears.
  expect(ToldTimelineItemSchema.parse({ type: "unreadable", told: plugin })).toEqual(plugin);
  // The unreadable detail is kept whole as `input`, for a tool call and for a permission request
  // alike.
  const newDetail = { type: "unknown", input: later, output: null };
  expect(ToldTimelineItemSchema.parse({ ...call, detail: later })).toEqual({ ...call, detail: newDetail });
  const question = { id: "q", provider: "codex", name: "n", kind: "tool" };
  const asked = AgentPermissionRequestPayloadSchema.parse({ ...question, detail: later });
  expect(asked).toEqual({ ...question, detail: newDetail });
});
