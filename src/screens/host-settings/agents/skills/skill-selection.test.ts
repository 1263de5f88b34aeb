/*
 * Checks the pure helpers behind the skill choice: the update message, the state shown for a
 * drift, and toggling.
 */
import type { TFunction } from "i18next";
import { expect, test } from "vitest";
import type { AgentSkillSelection, AgentSkillsStatus } from "@/protocol/agent-skills";
import { formatUpdateMessage, resolveSkillsState, toggleSkill } from "./skill-selection";

test("an update tells of what comes and what changes, and of nothing else", () => {
  const deletion = { kind: "delete", name: "a" } as const;
  const ops = [
    deletion,
    { kind: "update", name: "b" },
    { kind: "add", name: "c" },
    { kind: "add", name: "a" },
  ] as const;
  // Stands in for the translator by returning the last part of the key, so
  // "settings.host.skills.operations.add" becomes "add".
  const t = ((key: string) => key.split(".").at(-1)) as TFunction;
  expect(formatUpdateMessage(ops, t)).toBe("add a\nadd c\nupdate b");
  const drift = { state: "drift", ops: [deletion] } as unknown as AgentSkillsStatus;
  expect([resolveSkillsState(drift), resolveSkillsState({ ...drift, ops: [...ops] })]).toEqual(["up-to-date", "drift"]);
});

test("skills come and go one by one", () => {
  const start: AgentSkillSelection = { mode: "custom", skills: ["b"] };
  // Runs from ["b"] to ["b", "c"], then sorted to ["a", "b", "c"], and the last step takes "b"
  // out.
  const chosen = ["c", "a", "b"].reduce(toggleSkill, start);
  expect(chosen).toEqual({ mode: "custom", skills: ["a", "c"] });
  expect(toggleSkill({ mode: "all" }, "a")).toEqual({ mode: "all" });
});
