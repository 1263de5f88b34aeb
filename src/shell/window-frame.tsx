/*
 * Puts the sidebar and the screens side by side in a row, with the window's buttons after them.
 * useWindowLayout makes the decisions, and this component only turns them into elements. Each part
 * sits in a region that is told which corners of the window it has.
 */
import type { ReactNode } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { WindowSidebarMenuToggle } from "@/chrome/header/sidebar-menu-toggle";
import { DesktopWindowControls } from "@/chrome/window/desktop-window-controls";
import { HEADER_INNER_HEIGHT } from "@/ui/layout";
import { SPACING } from "@/ui/theme/scales";
import { WindowChromeRegion } from "@/ui/window-regions/window-chrome-region";
import { WindowChromeSafeArea } from "@/ui/window-regions/window-chrome-safe-area";
import { DesktopSidebar } from "./late-shell";
import { useWindowLayout } from "./use-window-layout";

/** Lays out the window around the screens: the sidebar, where there is room for it, and the window's own buttons. */
export function WindowFrame({ children }: { children: ReactNode }) {
  // hasSidebar decides whether the sidebar is in the tree, while isSidebarShown is only passed to
  // it as active. Using the latter as the condition would unmount the sidebar each time it is
  // hidden.
  const layout = useWindowLayout();
  return (
    <View style={styles.frame}>
      {layout.hasSidebar && (
        <WindowChromeRegion corners={layout.sidebarCorners}>
          <DesktopSidebar active={layout.isSidebarShown} />
        </WindowChromeRegion>
      )}
      <WindowChromeRegion corners={layout.contentCorners}>
        <View role="main" style={styles.content}>
          {children}
        </View>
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

/**
 * A minimum width of 0 lets the content shrink below the width of what it holds, so wide content
 * does not push the row apart. The toggle is positioned absolutely and takes no room in the row;
 * its zIndex lifts it over the content.
 */
const styles = StyleSheet.create({
  frame: { flex: 1, flexDirection: "row" },
  content: { flex: 1, minWidth: 0 },
  windowToggle: {
    position: "absolute",
    top: 1,
    left: 0,
    zIndex: 20,
    height: HEADER_INNER_HEIGHT,
    justifyContent: "center",
  },
});
