import type { z } from "zod";
import { usePaneContext } from "./pane-context";

/** What the panel keeps with its tab, and what replaces it as a whole. What is missing or malformed reads as the fallback. */
export function usePanelState<State>(schema: z.ZodType<State>, fallback: State): [State, (state: State) => void] {
  const { state, setCurrentTabState } = usePaneContext();
  const parsed = schema.safeParse(state);
  return [parsed.success ? parsed.data : fallback, setCurrentTabState];
}
