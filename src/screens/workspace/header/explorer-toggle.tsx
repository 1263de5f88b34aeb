import type { ComponentProps } from "react";
import { useTranslation } from "react-i18next";
import { HeaderToggleButton } from "@/chrome/header/header-toggle-button";
import {
  toggleExplorerSidebar,
  useIsExplorerSidebarOpen,
  usesCompactExplorerSidebar,
  type ExplorerSidebarScope,
} from "@/panels/explorer-sidebar/explorer-sidebar";
import { iconButtonChromeGlyphSize } from "@/ui/controls/icon-button-chrome";
import { PanelRight } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useHasWindowChromeObstruction } from "@/ui/window-regions/use-window-chrome";

interface Props {
  /** In the screen's header, or in that of the explorer itself. */
  place: "header" | "explorer";
  scope: ExplorerSidebarScope;
}

/**
 * Shows and hides the explorer. Where the window's own buttons lie at the top left, the toggle moves with the explorer's
 * edge: into the explorer while that is open.
 */
export function WorkspaceExplorerToggle({ place, scope }: Props) {
  const { t } = useTranslation();
  const isOpen = useIsExplorerSidebarOpen(scope);
  const moves = useHasWindowChromeObstruction("top-left") && !usesCompactExplorerSidebar(scope);
  const isHere = place === "header" ? !(moves && isOpen) : moves;
  if (!isHere) return null;
  return (
    <HeaderToggleButton
      tooltipLabel={t("workspace.tabs.explorerSidebar.toggle")}
      tooltipHelpId="toggle-right-sidebar"
      tooltipSide="left"
      testID="workspace-explorer-toggle"
      aria-label={t(isOpen ? "workspace.tabs.explorerSidebar.close" : "workspace.tabs.explorerSidebar.open")}
      aria-expanded={isOpen}
      onPress={() => toggleExplorerSidebar(scope)}
    >
      <ThemedIcon icon={ThinPanelRight} size={iconButtonChromeGlyphSize("large")} color={foregroundMuted} />
    </HeaderToggleButton>
  );
}

function ThinPanelRight(icon: ComponentProps<typeof PanelRight>) {
  return <PanelRight {...icon} strokeWidth={1.5} />;
}
