/*
 * Hooks that each select one field of the add-project store, so a component that only opens the
 * flow ignores changing requests.
 */
import { useStore } from "zustand";
import { addProjectFlowStore, type AddProjectFlowRequest } from "./add-project-flow-store";

export function useAddProjectFlowRequest(): AddProjectFlowRequest | null {
  return useStore(addProjectFlowStore, ({ request }) => request);
}

/** Always the same function. */
export function useOpenAddProject() {
  return useStore(addProjectFlowStore, ({ open }) => open);
}
