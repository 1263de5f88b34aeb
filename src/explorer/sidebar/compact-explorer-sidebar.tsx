/*
 * Puts the explorer into the sliding panel of small screens. Whether that panel is the active one
 * decides both the activity of what it retains and `isOpen` for the content. The content is keyed
 * by the workspace's persistence key, so another workspace starts with fresh state.
 */
import { useIsMobilePanelActive } from "@/chrome/mobile-panels/mobile-panels-provider";
import { TitlebarSpace } from "@/chrome/window/titlebar-space";
import type { CompactExplorerSidebarHostModel } from "@/panels/explorer-sidebar/compact-explorer-model";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { RetainedPanelActivity } from "@/ui/retained-panel";
import { WindowChromeRootRegion } from "@/ui/window-regions/window-chrome-region";
import { ExplorerSidebarContent } from "./explorer-sidebar-content";
import { KeyboardPaddedView } from "./keyboard-padded-view";

/**
 * Serves for closing and for leaving alike: when something opens from the explorer, the agent's
 * panel is brought forward first.
 */
const close = () => getPanelStore().getState().showMobileAgent();

/** What the panel holds that slides in from the right. It asks the host for nothing before it has arrived. */
export function CompactExplorerSidebar({ model }: { model: CompactExplorerSidebarHostModel }) {
  const isOpen = useIsMobilePanelActive("file-explorer");
  return (
    <RetainedPanelActivity active={isOpen}>
      <WindowChromeRootRegion corners="both">
        <TitlebarSpace />
        <KeyboardPaddedView isGit={model.isGit}>
          <ExplorerSidebarContent
            key={model.persistenceKey}
            model={model}
            isOpen={isOpen}
            onClose={close}
            onLeave={close}
          />
        </KeyboardPaddedView>
      </WindowChromeRootRegion>
    </RetainedPanelActivity>
  );
}
