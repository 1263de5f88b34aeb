/*
 * Feeds older per-host records to the migration and checks the one order that comes out.
 */
import { expect, test } from "vitest";
import { migrateSidebarOrderState } from "./sidebar-order-state";

test("orders that were kept for each host apart become one, and damaged ones none", () => {
  const stored = {
    projectOrder: [" a ", ""],
    projectOrderByServerId: { s: ["a", "b"] },
    workspaceOrderByServerAndProject: { "s::p": ["w1", "s:w2", " "], "s:p": ["lost"] },
  };
  expect(migrateSidebarOrderState(stored)).toEqual({
    projectOrder: ["a", "b"],
    pinnedWorkspaceOrder: [],
    workspaceOrderByProject: { p: ["s:w1", "s:w2"] },
  });
  // One field of the wrong type fails the whole schema, so every order starts empty.
  expect(migrateSidebarOrderState({ projectOrder: 1 }).projectOrder).toEqual([]);
});
