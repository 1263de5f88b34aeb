import type { ReactNode } from "react";
import { useIsPanelInSight } from "@/chrome/mobile-panels/use-is-panel-in-sight";
import { SidebarModelProvider } from "@/sidebar/model/sidebar-model-provider";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useWindowLayout } from "./use-window-layout";

/** What the sidebar shows, for the sidebar and for the keys that lead to its workspaces. */
export function SidebarModel({ children }: { children: ReactNode }) {
  const isCompact = useIsCompactFormFactor();
  // From the first moment that any of it can be seen: it must not slide in empty.
  const isDrawerInSight = useIsPanelInSight("agent-list");
  const { isSidebarShown } = useWindowLayout();
  return <SidebarModelProvider active={isCompact ? isDrawerInSight : isSidebarShown}>{children}</SidebarModelProvider>;
}
