/*
 * Checks that requests replace each other and that only the current one can be closed by its id.
 */
import { expect, test } from "vitest";
import { createAddProjectFlowStore } from "./add-project-flow-store";

test("a request takes the place of an open one, whose late end does not close it", () => {
  const store = createAddProjectFlowStore();
  const { open, close } = store.getState();
  open("host");
  expect(store.getState().request).toEqual({ id: 1, preferredHostId: "host" });
  open("");
  // Request 1 has been replaced, so 2 stays open.
  close(1);
  expect(store.getState().request).toEqual({ id: 2 });
  close();
  expect(store.getState().request).toBeNull();
});
