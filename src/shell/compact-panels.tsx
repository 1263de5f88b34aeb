import type { ReactNode } from "react";
import { StyleSheet } from "react-native-unistyles";
import { MobilePanelOverlay } from "@/chrome/mobile-panels/mobile-panel-overlay";
import { MobilePanelsProvider, useIsMobilePanelActive } from "@/chrome/mobile-panels/mobile-panels-provider";
import { panelSwipes } from "@/chrome/mobile-panels/panel-swipe";
import { PanelSwipeArea } from "@/chrome/mobile-panels/panel-swipe-area";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { WindowChromeRootRegion } from "@/ui/window-regions/window-chrome-region";
import { AgentList } from "./agent-list";
import { useHasAppChrome } from "./use-has-app-chrome";

const openList = () => getPanelStore().getState().showMobileAgentList();
const closeList = () => getPanelStore().getState().showMobileAgent();

/** In a compact window the list of agents lies left of the screen, and a finger or a button pulls it in. */
export function CompactPanels({ children }: { children: ReactNode }) {
  const hasList = useHasAppChrome();
  const isCompact = useIsCompactFormFactor();
  return (
    <MobilePanelsProvider>
      <Screens hasList={isCompact && hasList}>{children}</Screens>
      {isCompact && hasList && (
        <MobilePanelOverlay panel="agent-list" panelStyle={styles.panel}>
          <WindowChromeRootRegion corners="both">
            <AgentList onClose={closeList} />
          </WindowChromeRootRegion>
        </MobilePanelOverlay>
      )}
    </MobilePanelsProvider>
  );
}

function Screens({ hasList, children }: { hasList: boolean; children: ReactNode }) {
  const isListActive = useIsMobilePanelActive("agent-list");
  return (
    <PanelSwipeArea
      swipe={panelSwipes.openAgentList}
      isEnabled={hasList}
      onSwipe={openList}
      isCovered={hasList && isListActive}
    >
      {children}
    </PanelSwipeArea>
  );
}

const styles = StyleSheet.create(({ colors }, { insets }) => ({
  panel: { paddingTop: insets.top, paddingBottom: insets.bottom, backgroundColor: colors.surfaceSidebar },
}));
