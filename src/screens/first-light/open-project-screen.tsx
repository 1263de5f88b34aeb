/*
 * Fills the screen where no workspace is open yet, choosing between two bodies. If the desktop
 * agent list is open and the layout isn't compact, a short notice is enough; otherwise the brand,
 * a sidebar toggle and the workspace list stand here. The form factor also picks what goes on top.
 */
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { MenuHeader } from "@/chrome/header/menu-header";
import { SidebarMenuToggle } from "@/chrome/header/sidebar-menu-toggle";
import { TitlebarSpace } from "@/chrome/window/titlebar-space";
import { usePanelStore } from "@/panels/panel-state/use-panel-store";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { Brand } from "./brand";
import { EmptyNotice } from "./empty-notice";
import { WorkspaceList } from "./workspace-list";

/** Where a person chooses what to look at: here, unless the list stands beside this screen anyway. */
export function OpenProjectScreen() {
  const isCompact = useIsCompactFormFactor();
  // The store hook stands left of && so that it runs on every render; behind !isCompact it would
  // be skipped on compact layouts and break the order of hooks. An open list with isCompact true
  // gives false, so the list is drawn here.
  const isListBeside = usePanelStore(({ desktop }) => desktop.agentListOpen) && !isCompact;
  return (
    <View style={styles.screen}>
      {isCompact ? <TitlebarSpace /> : <MenuHeader borderless />}
      {isListBeside ? (
        <View style={styles.notice}>
          <EmptyNotice title="Choose a workspace" description="Its agents and what they say appear here." />
        </View>
      ) : (
        <View style={styles.content}>
          <Brand>
            <SidebarMenuToggle />
          </Brand>
          <WorkspaceList />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing }, { insets }) => ({
  screen: { flex: 1, backgroundColor: colors.surface0 },
  notice: { flex: 1, justifyContent: "center" },
  content: {
    flex: 1,
    alignSelf: "center",
    width: "100%",
    maxWidth: 560,
    paddingTop: { xs: insets.top + spacing[2], md: spacing[2] },
  },
}));
