import { usePathname } from "expo-router";
import type { ReactNode } from "react";
import { useWindowDimensions, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { WindowSidebarMenuToggle } from "@/chrome/header/sidebar-menu-toggle";
import {
  canDesktopAppSidebarShare,
  resolveDesktopAppChromeLayout,
  resolveDesktopAppContentMinimum,
  resolveDesktopSidebarVisibility,
  resolveDesktopSidebarWidth,
} from "@/chrome/window/desktop-app-chrome-layout";
import { DesktopWindowControls } from "@/chrome/window/desktop-window-controls";
import { parseHostWorkspaceRouteFromPathname } from "@/navigation/host-routes";
import { usePanelStore } from "@/panels/panel-state/use-panel-store";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { HEADER_INNER_HEIGHT } from "@/ui/layout";
import { RetainedPanel } from "@/ui/retained-panel";
import { SPACING } from "@/ui/theme/scales";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useHasWindowChromeObstruction } from "@/ui/window-regions/use-window-chrome";
import { WindowChromeRegion } from "@/ui/window-regions/window-chrome-region";
import { WindowChromeSafeArea } from "@/ui/window-regions/window-chrome-safe-area";
import { AgentList } from "./agent-list";
import { useHasAppChrome } from "./use-has-app-chrome";
import { useLatchedBoolean } from "./use-latched-boolean";

/** Focus mode counts for workspaces alone. */
function useIsInFocusMode(): boolean {
  const isEnabled = usePanelStore(({ desktop }) => desktop.focusModeEnabled);
  return parseHostWorkspaceRouteFromPathname(usePathname()) !== null && isEnabled;
}

function useWindowLayout() {
  const chromeEnabled = useHasAppChrome();
  const isCompactLayout = useIsCompactFormFactor();
  const isInFocusMode = useIsInFocusMode();
  const isOpen = usePanelStore(({ desktop }) => desktop.agentListOpen);
  const requestedWidth = usePanelStore(({ sidebarWidth }) => sidebarWidth);
  const { width: viewportWidth } = useWindowDimensions();
  const contentMinimumWidth = resolveDesktopAppContentMinimum({
    isSettingsRoute: usePathname().includes("/settings"),
  });
  const canShare = canDesktopAppSidebarShare({
    viewportWidth,
    requestedSidebarWidth: requestedWidth,
    contentMinimumWidth,
  });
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
  return {
    ...layout,
    hasSidebar: isMounted && !isCompactLayout,
    isSidebarShown,
    sidebarWidth: resolveDesktopSidebarWidth({ requestedWidth, viewportWidth }),
    hasWindowToggle: !isCompactLayout && layout.sidebarToggleOwner === "window",
  };
}

/** Lays out the window around the screens: the sidebar, where there is room for it, and the window's own buttons. */
export function WindowFrame({ children }: { children: ReactNode }) {
  const layout = useWindowLayout();
  return (
    <View style={styles.frame}>
      {layout.hasSidebar && (
        <WindowChromeRegion corners={layout.sidebarCorners}>
          <RetainedPanel
            active={layout.isSidebarShown}
            style={[styles.sidebar, inlineDynamicStyle({ width: layout.sidebarWidth })]}
          >
            <AgentList />
          </RetainedPanel>
        </WindowChromeRegion>
      )}
      <WindowChromeRegion corners={layout.contentCorners}>
        <View style={styles.content}>{children}</View>
      </WindowChromeRegion>
      {layout.hasWindowToggle && (
        <WindowChromeRegion corners="top-left">
          <WindowChromeSafeArea horizontalPadding={SPACING[3]} pointerEvents="box-none" style={styles.windowToggle}>
            <WindowSidebarMenuToggle />
          </WindowChromeSafeArea>
        </WindowChromeRegion>
      )}
      <DesktopWindowControls />
    </View>
  );
}

const styles = StyleSheet.create(({ colors }, { insets }) => ({
  frame: { flex: 1, flexDirection: "row" },
  sidebar: {
    flexGrow: 0,
    flexShrink: 0,
    flexBasis: "auto",
    paddingTop: insets.top,
    borderRightWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surfaceSidebar,
  },
  content: { flex: 1, minWidth: 0 },
  windowToggle: {
    position: "absolute",
    top: 1,
    left: 0,
    zIndex: 20,
    height: HEADER_INNER_HEIGHT,
    justifyContent: "center",
  },
}));
