import { createStore } from "zustand/vanilla";

export interface AddProjectFlowRequest {
  /** Another one for each request: the flow starts afresh with it. */
  id: number;
  /** The host on which the flow starts, where the opener has one in mind. */
  preferredHostId?: string;
}

interface AddProjectFlowState {
  /** Null while the flow is closed. */
  request: AddProjectFlowRequest | null;
  /** Takes the place of a request that is still open. */
  open: (preferredHostId?: string | null) => void;
  /** With an id, only that request: what ends late must not close its successor. */
  close: (requestId?: number) => void;
}

export function createAddProjectFlowStore() {
  let nextId = 1;
  return createStore<AddProjectFlowState>()((set) => ({
    request: null,
    open: (preferredHostId) => set({ request: { id: nextId++, ...(preferredHostId && { preferredHostId }) } }),
    close: (requestId) =>
      set(({ request }) => (requestId === undefined || request?.id === requestId ? { request: null } : {})),
  }));
}

/** The app's only one: every screen opens the flow here, and it is drawn once, above them all. */
export const addProjectFlowStore = createAddProjectFlowStore();
