import { createContext, use } from "react";
import { isNative } from "@/device/platform";
import { useHasFinePointer } from "@/device/has-fine-pointer";
import type { SidebarGroupMode } from "@/replica/sidebar-view/sidebar-view-state";
import { useAppSettings } from "@/ui/settings/use-app-settings";
import type { ClientSettings } from "@/ui/settings/client-settings";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";

/** What the rows of all workspaces have in common. */
export interface RowLook extends Pick<
  ClientSettings,
  "workspaceTitleSource" | "sidebarWorkspaceTrailing" | "sidebarRowItems" | "sidebarChecksDisplay"
> {
  groupMode: SidebarGroupMode;
  /** Nothing hovers here: what a mouse would bring up is always there. */
  isTouchPlatform: boolean;
}

const RowLookContext = createContext<RowLook | null>(null);
/** Around a list, which reads the settings once for all its rows. */
export const RowLookProvider = RowLookContext.Provider;

export function useSharedRowLook(groupMode: SidebarGroupMode): RowLook {
  const { workspaceTitleSource, sidebarWorkspaceTrailing, sidebarRowItems, sidebarChecksDisplay } =
    useAppSettings().settings;
  const isCompact = useIsCompactFormFactor();
  const hasFinePointer = useHasFinePointer();
  const isTouchPlatform = isNative || isCompact || !hasFinePointer;
  return {
    groupMode,
    workspaceTitleSource,
    sidebarWorkspaceTrailing,
    sidebarRowItems,
    sidebarChecksDisplay,
    isTouchPlatform,
  };
}

export function useRowLook(): RowLook {
  const look = use(RowLookContext);
  if (!look) throw new Error("A row must stand within a list.");
  return look;
}
