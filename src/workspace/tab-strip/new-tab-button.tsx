/*
 * Draws a plus button that opens a menu of what a new tab can hold. The pane's id is handed down
 * to the menu's content, so a chosen item opens in this pane and not in whichever one is in use.
 * The purpose and host are fixed here, and the shortcut's keys go to the trigger.
 */
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Plus } from "@/ui/icons";
import { DropdownMenu } from "@/ui/menu/dropdown-menu";
import { IconMenuTrigger } from "@/ui/menu/icon-menu-trigger";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";
import { WorkspaceNewTabMenuContent } from "./new-tab-menu";

/** Offers what a new tab of the pane can be. */
export function WorkspaceNewTabButton({ serverId, paneId }: { serverId: string; paneId: string }) {
  const { t } = useTranslation();
  const keys = useShortcutKeys("workspace-tab-new");
  return (
    <View style={styles.button}>
      <DropdownMenu>
        <IconMenuTrigger
          icon={Plus}
          label={t("workspace.tabs.actions.newTab")}
          size="small"
          shortcut={keys}
          testID="workspace-new-tab-button"
        />
        <WorkspaceNewTabMenuContent serverId={serverId} paneId={paneId} purpose="primary" host="main" />
      </DropdownMenu>
    </View>
  );
}

const styles = StyleSheet.create({ button: { marginHorizontal: 4 } });
