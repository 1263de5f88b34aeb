/*
 * Checks how raw data becomes a tab target, when two targets count as the same, and which ids and
 * keys are built from them. The later tables pass their rows through `normalizeWorkspaceTabTarget`
 * first, so they compare targets in the form that it gives.
 */
import { expect, test } from "vitest";
import { normalizeWorkspaceTabTarget, workspaceTabTargetsEqual } from "./workspace-tab-target.ts";
import { buildDeterministicWorkspaceTabId, panelResourceKey } from "./workspace-tab-ids.ts";

const setup = { provider: "p", cwd: "/w" };
/**
 * What missing or unusable choices in a draft's setup become.
 */
const noChoices = { modeId: null, model: null, thinkingOptionId: null, featureValues: {} };
const panel = { kind: "plugin", pluginId: "git.tools", panelId: "log" };

// Null is expected where a needed part is missing or blank, as with agent id " ". A bad optional
// part costs only itself: `lineEnd` 2 before `lineStart` 3 is dropped and the file stays, and an
// empty `cwd` drops the setup but keeps the draft.
test.each([
  [
    { kind: "agent", agentId: " a ", more: 1 },
    { kind: "agent", agentId: "a" },
  ],
  [{ kind: "agent", agentId: " " }, null],
  [{ kind: "files", more: 1 }, { kind: "files" }],
  [
    { kind: "draft", draftId: "d", setup: { ...setup, modeId: "", model: 1, featureValues: [] } },
    { kind: "draft", draftId: "d", setup: { ...setup, ...noChoices } },
  ],
  [
    { kind: "draft", draftId: "d", setup: { ...setup, cwd: "" } },
    { kind: "draft", draftId: "d" },
  ],
  [
    { kind: "file", path: "a b.ts", lineStart: 3, lineEnd: 2 },
    { kind: "file", path: "a b.ts", lineStart: 3 },
  ],
  [
    { kind: "file", path: " a\nb " },
    { kind: "file", path: " a\nb " },
  ],
  [{ kind: "file", path: "a\0b" }, null],
  [{ kind: "file", path: "" }, null],
  [
    { kind: "working_diff", focusPath: "a\\b", focusRequestId: 2.7 },
    { kind: "working_diff", focusPath: "a/b", focusRequestId: 2 },
  ],
  [{ kind: "working_diff", focusPath: " ", focusRequestId: 0.4 }, { kind: "working_diff" }],
  [
    { ...panel, agentId: "a" },
    { ...panel, context: "agent", agentId: "a" },
  ],
  [
    { ...panel, context: "workspace", agentId: "a" },
    { ...panel, context: "workspace" },
  ],
  [panel, null],
  [{ kind: "constructor" }, null],
  [[], null],
])("%j shows %j", (raw, target) => {
  // Strict, because `toEqual` would let through a key that is left behind with the value
  // undefined.
  expect(normalizeWorkspaceTabTarget(raw)).toStrictEqual(target);
});

const targetOf = (raw: object) => normalizeWorkspaceTabTarget(raw)!;
const draft = (featureValues: object) => ({ kind: "draft", draftId: "d", setup: { ...setup, featureValues } });

// The order of feature keys does not count and NaN equals NaN, but `a` and `b` differ as keys even
// when both hold undefined. A new tab does not even equal another new tab.
test.each([
  [{ kind: "new_tab" }, { kind: "new_tab" }, false],
  [{ kind: "files" }, { kind: "files" }, true],
  [draft({ a: 1, b: NaN }), draft({ b: NaN, a: 1 }), true],
  [draft({ a: undefined }), draft({ b: undefined }), false],
  [draft({}), { kind: "draft", draftId: "d" }, false],
  [{ kind: "file", path: "a", lineStart: 1 }, { kind: "file", path: "a" }, false],
  [{ kind: "agent", agentId: "a" }, { kind: "terminal", terminalId: "a" }, false],
])("%j and %j are the same: %j", (one, other, areEqual) => {
  expect(workspaceTabTargetsEqual(targetOf(one), targetOf(other))).toBe(areEqual);
});

// Joined ids carry their length in UTF-16 units, so "s😀" counts 3. Without lengths, "a_b" with "c"
// and "a" with "b_c" would both read "a_b_c". Lines and `focusPath` stay out of the id, so one tab
// serves them all.
test.each([
  [{ kind: "draft", draftId: "agent_a" }, "agent_a"],
  [{ kind: "agent", agentId: "a" }, "agent_a"],
  [{ kind: "provider_subagent", parentAgentId: "abc", subagentId: "s😀" }, "provider_subagent_3_abc_3_s😀"],
  [{ kind: "file", path: "a.ts", lineStart: 3 }, "file_a.ts"],
  [{ kind: "working_diff", focusPath: "a" }, "working_diff"],
  [{ ...panel, context: "workspace" }, "plugin_workspace_9_git.tools_3_log"],
  [{ ...panel, agentId: "ag9" }, "plugin_agent_9_git.tools_3_log_3_ag9"],
])("the tab of %j is %s", (raw, tabId) => {
  expect(buildDeterministicWorkspaceTabId(targetOf(raw))).toBe(tabId);
});

test("a draft that is named like an agent's tab is not that agent", () => {
  // Both targets have the tab id "agent_a"; the kind put before it makes the keys "draft:agent_a"
  // and "agent:agent_a".
  const draftKey = panelResourceKey({ kind: "draft", draftId: "agent_a" });
  expect(draftKey).not.toBe(panelResourceKey({ kind: "agent", agentId: "a" }));
});
