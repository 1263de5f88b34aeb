/*
 * Checks that a folder called claude doesn't turn opencode into claude, and that a package started
 * through npx is still known by its name.
 */
import { expect, test } from "vitest";
import { claude } from "./claude.ts";
import { findAgentWay } from "./find-agent-way.ts";
import { opencode } from "./opencode.ts";

const find = (...command: string[]) => findAgentWay({ command, env: {} });

test("an agent is known by its program's name, whatever the folders are called that it lies in", () => {
  expect(find("/home/claude/bin/opencode", "acp")).toBe(opencode);
  expect(find("npx", "-y", "@zed-industries/claude-code-acp")).toBe(claude);
});
