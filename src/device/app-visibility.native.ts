import { AppState } from "react-native";

/** Also below a call or the notification centre, when it is "inactive". */
export function getIsAppVisible(): boolean {
  return AppState.currentState !== "background";
}

/** Whether someone is at it. */
export function getIsAppActivelyVisible(): boolean {
  return AppState.currentState === "active";
}

/** Gives back what ends it. */
export function subscribeAppVisible(listener: () => void): () => void {
  const subscription = AppState.addEventListener("change", listener);
  return () => subscription.remove();
}

/** Gives back what ends it. */
export const subscribeAppActivelyVisible = subscribeAppVisible;
