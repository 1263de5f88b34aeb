/*
 * Joins the kept focus flag with the current route, and follows both, so a component redraws when
 * either changes the answer.
 */
import { usePathname } from "expo-router";
import { parseHostWorkspaceRouteFromPathname } from "@/navigation/host-routes";
import { usePanelStore } from "./use-panel-store";

/** Focus mode counts for workspaces alone. */
export function useIsInFocusMode(): boolean {
  const isEnabled = usePanelStore(({ desktop }) => desktop.focusModeEnabled);
  return parseHostWorkspaceRouteFromPathname(usePathname()) !== null && isEnabled;
}
