/*
 * Checks how long the terminal of a starting script is waited for, and which terminals get tabs.
 */
import { expect, test } from "vitest";
import {
  collectKnownTerminalIds,
  collectScriptTerminalIds,
  collectStandaloneTerminalIds,
  reconcilePendingScriptTerminals,
} from "./script-terminals";

test("a starting script's terminal counts until a newer list decides", () => {
  const pending = new Map([
    ["x", 100],
    ["y", 101],
  ]);
  // Neither 100 nor 101 is older than a list of time 100, so both wait on, and the same map comes
  // back.
  expect(reconcilePendingScriptTerminals([], 100)(pending)).toBe(pending);
  expect([...reconcilePendingScriptTerminals(["x"], 100)(pending).keys()]).toEqual(["y"]);
  // The list of 101 is newer than the 100 noted for x, which is forgotten; y was noted at 101
  // itself and waits on.
  expect([...reconcilePendingScriptTerminals([], 101)(pending).keys()]).toEqual(["y"]);
});

test("terminals of scripts have no tabs of their own, and keep those they are shown in", () => {
  const pendingScriptTerminalIds = new Map([
    ["b", 1],
    ["c", 1],
  ]);
  expect(collectKnownTerminalIds({ liveTerminalIds: ["a", "b", "d"], pendingScriptTerminalIds })).toEqual([
    "a",
    "b",
    "d",
    "c",
  ]);
  const scripts = [{ terminalId: "d" }, { terminalId: null }];
  const scriptTerminalIds = collectScriptTerminalIds({ pendingScriptTerminalIds, scripts });
  const terminals = ["a", "b", "d"].map((id) => ({ id }));
  expect(collectStandaloneTerminalIds({ terminals, scriptTerminalIds })).toEqual(["a"]);
});
