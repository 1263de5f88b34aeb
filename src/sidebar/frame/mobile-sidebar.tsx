/*
 * Lays out the sidebar for compact windows: navigation rows beside a close button, then the list
 * and the footer. The panel around it decides whether it is open, and this component only reads
 * that. Rows, list and footer all get their actions from drawerActions, so a press that leads
 * elsewhere closes the drawer first. The close button runs that first step alone.
 */
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { TitlebarSpace } from "@/chrome/window/titlebar-space";
import { IconButton } from "@/ui/controls/icon-button";
import { X } from "@/ui/icons";
import { WindowChromeRootRegion } from "@/ui/window-regions/window-chrome-region";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { noteAim } from "../model/aim";
import { SidebarNavRows } from "../nav/sidebar-nav-rows";
import { useSidebarNavItems } from "../nav/use-sidebar-nav-items";
import { drawerActions } from "./sidebar-actions";
import { SidebarFooter } from "./sidebar-footer";
import { SidebarListArea } from "./sidebar-list-area";

/** What the sidebar shows as a drawer over the whole of a compact window. */
export function MobileSidebar() {
  const { t } = useTranslation();
  const isOpen = useRetainedPanelActive();
  // Runs whenever the drawer turns active, and on mount if it already is. Opening thus counts as
  // an aim by itself, before the first touch on the list area notes another.
  useEffect(() => (isOpen ? noteAim() : undefined), [isOpen]);
  // With no visible item only the close button is left on top, and the line beneath is dropped.
  const hasRows = useSidebarNavItems().items.some(({ visible }) => visible);
  return (
    <WindowChromeRootRegion corners="both">
      <TitlebarSpace />
      <View style={[styles.top, hasRows && styles.line]}>
        <SidebarNavRows style={styles.nav} onBeforeNavigate={drawerActions.onBeforeNavigate} />
        <IconButton
          icon={X}
          label={t("sidebar.actions.closeSidebar")}
          hidesTooltip
          testID="sidebar-close"
          onPress={drawerActions.onBeforeNavigate}
          style={styles.close}
        />
      </View>
      <SidebarListArea actions={drawerActions} />
      <SidebarFooter actions={drawerActions} />
    </WindowChromeRootRegion>
  );
}

/**
 * The automatic left margin keeps the close button at the end of the row even when nothing beside
 * it takes up the room.
 */
const styles = StyleSheet.create(({ colors, spacing }) => ({
  top: {
    flexDirection: "row",
    alignItems: "flex-start",
    gap: spacing[2],
    padding: spacing[2],
  },
  line: { borderBottomWidth: 1, borderColor: colors.border },
  nav: { flex: 1, minWidth: 0 },
  // In line with the first row, and at the end where no row is left.
  close: { marginLeft: "auto", marginVertical: 6 },
}));
