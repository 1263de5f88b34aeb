import { create } from "zustand";

interface DialogState<Request> {
  /** Null while it is closed. */
  request: Request | null;
  /** Takes the place of a request that is still open. */
  open: (request: Request) => void;
  close: () => void;
}

/** The state of a dialog of which the app has only one: what it was opened with. */
export const createDialogStore = <Request>() =>
  create<DialogState<Request>>((set) => ({
    request: null,
    open: (request) => set({ request }),
    close: () => set({ request: null }),
  }));
