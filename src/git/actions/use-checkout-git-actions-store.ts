/*
 * Subscribes a component to the shared git actions store and rerenders it when the selected slice
 * changes.
 */
import { useStore } from "zustand";
import { checkoutGitActionsStore } from "./checkout-git-actions-store";

type State = ReturnType<typeof checkoutGitActionsStore.getState>;

export function useCheckoutGitActionsStore<Slice>(select: (state: State) => Slice): Slice {
  return useStore(checkoutGitActionsStore, select);
}
