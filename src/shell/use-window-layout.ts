/*
 * Gathers the route, the form factor, the focus mode, the panel store and the window's width, and
 * derives from them what surrounds the screens. It keeps two questions apart: whether the sidebar
 * is mounted, and whether it is shown. The second answer feeds the chrome layout, which assigns
 * the corners and the owner of the sidebar toggle.
 */
import { usePathname } from "expo-router";
import { useWindowDimensions } from "react-native";
import {
  canDesktopAppSidebarShare,
  resolveDesktopAppChromeLayout,
  resolveDesktopAppContentMinimum,
  resolveDesktopSidebarVisibility,
} from "@/chrome/window/desktop-app-chrome-layout";
import { useIsInFocusMode } from "@/panels/panel-state/use-is-in-focus-mode";
import { usePanelStore } from "@/panels/panel-state/use-panel-store";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useHasWindowChromeObstruction } from "@/ui/window-regions/use-window-chrome";
import { useHasAppChrome } from "./use-has-app-chrome";
import { useLatchedBoolean } from "./use-latched-boolean";

/** What stands beside the screens of a wide window, and which part has its corners. */
export function useWindowLayout() {
  // False until the store is ready, so no sidebar is mounted before then.
  const chromeEnabled = useHasAppChrome();
  const isCompactLayout = useIsCompactFormFactor();
  const isInFocusMode = useIsInFocusMode();
  const isOpen = usePanelStore(({ desktop }) => desktop.agentListOpen);
  const requestedSidebarWidth = usePanelStore(({ sidebarWidth }) => sidebarWidth);
  const { width: viewportWidth } = useWindowDimensions();
  const contentMinimumWidth = resolveDesktopAppContentMinimum({
    isSettingsRoute: usePathname().includes("/settings"),
  });
  // Compares the window's width with the requested sidebar and the minimum for the content, which
  // depends on whether this is a settings route.
  const canShare = canDesktopAppSidebarShare({ viewportWidth, requestedSidebarWidth, contentMinimumWidth });
  // Once there it stays, as it was left, while a screen without it is shown.
  const isMounted = useLatchedBoolean(chromeEnabled) && !isInFocusMode;
  const isSidebarShown = resolveDesktopSidebarVisibility({
    chromeEnabled,
    isCompactLayout,
    isMounted,
    isOpen,
    canShare,
  });
  const layout = resolveDesktopAppChromeLayout({
    desktopSidebarRendered: isSidebarShown,
    hasTopLeftWindowControls: useHasWindowChromeObstruction("top-left"),
    sidebarControlsEnabled: chromeEnabled && !isInFocusMode,
  });
  // A sidebar can be mounted but not shown, for instance on a settings screen visited after the
  // chrome first appeared. Focus mode unmounts it despite the latch.
  return {
    ...layout,
    hasSidebar: isMounted && !isCompactLayout,
    isSidebarShown,
    hasWindowToggle: !isCompactLayout && layout.sidebarToggleOwner === "window",
  };
}
