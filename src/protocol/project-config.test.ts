/*
 * Contrasts the two readings of the project config on good and malformed input. The raw schema
 * must return the file unchanged or refuse it, while the normalised one must replace what it can't
 * use with empty values. The lifecycle commands and the port allocation, which feed those
 * readings, are also tested alone.
 */
import { expect, test } from "vitest";
import {
  RuvakConfigRawSchema,
  RuvakConfigSchema,
  RuvakMetadataGenerationSchema,
  RuvakServicePortAllocationSchema,
  normalizeLifecycleCommands,
} from "./project-config.ts";

test("the raw reading gives back all that the file holds, malformed instructions too", () => {
  const file = {
    worktree: { setup: "npm ci", terminals: 3, other: [1] },
    scripts: { web: { command: "npm start", type: "service", port: "auto", icon: "globe" } },
    metadataGeneration: { title: { instructions: 7 }, commitMessage: "short", branchName: { instructions: "kebab" } },
    $schema: "x",
  };
  expect(RuvakConfigRawSchema.parse(file)).toEqual(file);
  // Each entry falls back by itself: the number 7 empties `title` and leaves `branchName` as it
  // was.
  expect(RuvakMetadataGenerationSchema.parse(file.metadataGeneration)).toEqual({
    title: {},
    commitMessage: {},
    branchName: { instructions: "kebab" },
  });
  expect(RuvakMetadataGenerationSchema.parse([])).toEqual({});
  expect(RuvakConfigRawSchema.safeParse({ worktree: { setup: 1 } }).success).toBe(false);
});

// How much is lost depends on where the fallback sits. Bad ports have none of their own, so the
// whole worktree is replaced and the valid setup "a" goes with it; a bad script empties only its
// own entry.
test.each([
  ["not an object", "text", {}],
  ["nothing there", {}, {}],
  [
    "a worktree without commands",
    { worktree: { terminals: 1 } },
    { worktree: { setup: [], teardown: [], terminals: 1 } },
  ],
  [
    "commands of the wrong kind",
    { worktree: { setup: 1, teardown: ["a"] } },
    { worktree: { setup: [], teardown: ["a"] } },
  ],
  ["bad ports", { worktree: { setup: "a", servicePorts: {} } }, { worktree: { setup: [], teardown: [] } }],
  ["bad scripts", { scripts: [] }, { scripts: {} }],
  ["a bad script", { scripts: { a: 1, b: { port: 2 } } }, { scripts: { a: {}, b: { port: 2 } } }],
])("the normalised reading never fails: %s", (_name, file, config) => {
  expect(RuvakConfigSchema.parse(file)).toEqual(config);
});

test("commands are what has something to run, as it was written", () => {
  // Trimming only decides whether a command is blank, so " b " keeps its spaces.
  expect(normalizeLifecycleCommands(["a", 1, "  ", " b "])).toEqual(["a", " b "]);
  expect(normalizeLifecycleCommands("a")).toEqual(["a"]);
  expect(normalizeLifecycleCommands(undefined)).toEqual([]);
});

const badRange = "Expected an inclusive TCP port range from 1-65535";
// The lists are exact in length. "1-100000" yields one message because a failed pattern stops the
// range check, which would otherwise add a second.
test.each([
  [{ range: " 1-65535 " }, []],
  [{ range: "80-80", portScript: "free-port" }, []],
  [{ range: "0-80" }, [badRange]],
  [{ range: "80-65536" }, [badRange]],
  [{ range: "81-80" }, [badRange]],
  [{ range: "1 - 80" }, ["Invalid string"]],
  [{ range: "1-100000" }, ["Invalid string"]],
  [{}, ["Expected range or portScript"]],
  [{ range: "1-2", extra: 1 }, ["Unrecognized key"]],
])("service ports %j: %j", (value, messages) => {
  const issues = RuvakServicePortAllocationSchema.safeParse(value).error?.issues ?? [];
  expect(issues.map((issue) => issue.message)).toEqual(messages.map((text) => expect.stringContaining(text)));
});
