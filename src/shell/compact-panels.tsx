/*
 * Wraps the app's screens in a swipe area and, in a compact window that has app chrome, lays the
 * agent list over them. The swipe writes to the panel store through `openList`, and the panel's
 * active state comes back through `useIsMobilePanelActive`. The children keep their place in the
 * tree in either layout, so a change of window size does not move them.
 */
import type { ReactNode } from "react";
import { StyleSheet } from "react-native-unistyles";
import { MobilePanelOverlay } from "@/chrome/mobile-panels/mobile-panel-overlay";
import { useIsMobilePanelActive } from "@/chrome/mobile-panels/mobile-panels-provider";
import { panelSwipes } from "@/chrome/mobile-panels/panel-swipe";
import { PanelSwipeArea } from "@/chrome/mobile-panels/panel-swipe-area";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { MobileSidebar } from "./late-shell";
import { useHasAppChrome } from "./use-has-app-chrome";

const openList = () => getPanelStore().getState().showMobileAgentList();

/** In a compact window the sidebar lies left of the screen, and a finger or a button pulls it in. */
export function CompactPanels({ children }: { children: ReactNode }) {
  // Read on its own line, because behind `&&` below the hook would be skipped in wide windows and
  // React's hook order would break.
  const hasChrome = useHasAppChrome();
  const hasList = useIsCompactFormFactor() && hasChrome;
  const isListActive = useIsMobilePanelActive("agent-list");
  return (
    <>
      <PanelSwipeArea
        swipe={panelSwipes.openAgentList}
        isEnabled={hasList}
        onSwipe={openList}
        isCovered={hasList && isListActive}
      >
        {children}
      </PanelSwipeArea>
      {hasList && (
        <MobilePanelOverlay panel="agent-list" panelStyle={styles.panel}>
          <MobileSidebar />
        </MobilePanelOverlay>
      )}
    </>
  );
}

const styles = StyleSheet.create(({ colors }, { insets }) => ({
  panel: { paddingTop: insets.top, paddingBottom: insets.bottom, backgroundColor: colors.surfaceSidebar },
}));
