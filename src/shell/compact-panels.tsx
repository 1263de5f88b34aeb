import type { ReactNode } from "react";
import { useIsMobilePanelActive } from "@/chrome/mobile-panels/mobile-panels-provider";
import { panelSwipes } from "@/chrome/mobile-panels/panel-swipe";
import { PanelSwipeArea } from "@/chrome/mobile-panels/panel-swipe-area";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { MobileSidebar } from "@/sidebar/frame/mobile-sidebar";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useHasAppChrome } from "./use-has-app-chrome";

const openList = () => getPanelStore().getState().showMobileAgentList();

/** In a compact window the sidebar lies left of the screen, and a finger or a button pulls it in. */
export function CompactPanels({ children }: { children: ReactNode }) {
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
      {hasList && <MobileSidebar />}
    </>
  );
}
