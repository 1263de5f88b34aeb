/*
 * Exercises the archive marks on a query client of its own: ids are trimmed, blank ones leave no
 * mark, and a change replaces the stored record where a repeat leaves it alone.
 */
import { QueryClient } from "@tanstack/query-core";
import { expect, test } from "vitest";
import {
  clearArchiveAgentPending,
  isAgentArchiving,
  readPendingState,
  selectPendingArchiveAgentIds,
  setAgentArchiving,
} from "./archive-pending";

test("knows which agents of a host are being archived, and nothing by a blank id", () => {
  const queryClient = new QueryClient();
  const agent = { queryClient, serverId: " h ", agentId: "a" };
  setAgentArchiving({ ...agent, isArchiving: true });
  setAgentArchiving({ ...agent, agentId: " ", isArchiving: true });
  const archives = readPendingState(queryClient);
  expect([...selectPendingArchiveAgentIds(archives, "h")]).toEqual(["a"]);
  expect(isAgentArchiving({ ...agent, agentId: "" })).toBe(false);

  // Marked already, so the setter returns before it writes, and the cache still holds the very
  // same object.
  setAgentArchiving({ ...agent, isArchiving: true });
  expect(readPendingState(queryClient)).toBe(archives);
  clearArchiveAgentPending(agent);
  expect(isAgentArchiving(agent)).toBe(false);
  expect(selectPendingArchiveAgentIds(archives, "x")).toBe(selectPendingArchiveAgentIds({}, "h"));
});
