/*
 * Checks how plugin snapshots keep their identity and how project ids become names. Identity is
 * compared with toBe, since an equal copy would pass toEqual and hide a lost cache.
 */
import { expect, test } from "vitest";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import { createWorkspace } from "../../../tests/fakes/workspace-descriptors";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { createPluginAgentSnapshot, createPluginWorkspaceSnapshot } from "./plugin-snapshots";
import { projectDisplayNameFromProjectId } from "../projects/project-names";

test("plugins see the same frozen object until the record changes", () => {
  const workspace = createWorkspace({ diffStat: { additions: 1, deletions: 0 } });
  const snapshot = createPluginWorkspaceSnapshot(workspace);
  expect(createPluginWorkspaceSnapshot(workspace)).toBe(snapshot);
  // The copy holds the same values but is another object, and the cache goes by the object.
  expect(createPluginWorkspaceSnapshot({ ...workspace })).not.toBe(snapshot);
  expect(() => Object.assign(snapshot.diffStat!, { additions: 2 })).toThrow(TypeError);

  const agent = normalizeAgentSnapshot(createAgentSnapshot(), "h");
  const inFirst = createPluginAgentSnapshot(agent, "1");
  // One agent can have snapshots for several workspaces, and asking for the second must not push
  // out the first.
  expect(createPluginAgentSnapshot(agent, "2").workspaceId).toBe("2");
  expect(createPluginAgentSnapshot(agent, "1")).toBe(inFirst);
});

test.each([
  ["remote:github.com/owner/repo", "owner/repo"],
  ["/home/me/app/", "app"],
  ["C:\\work\\app", "app"],
])("the project %s is called %s", (id, name) => {
  expect(projectDisplayNameFromProjectId(id)).toBe(name);
});
