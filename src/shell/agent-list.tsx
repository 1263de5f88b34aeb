import { usePathname } from "expo-router";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { TitlebarDragRegion } from "@/chrome/window/titlebar-drag-region";
import { TitlebarSpace } from "@/chrome/window/titlebar-space";
import { parseHostWorkspaceRouteFromPathname } from "@/navigation/host-routes";
import { Brand } from "@/screens/first-light/brand";
import { CommandMenu } from "@/screens/first-light/command-menu";
import { WorkspaceList } from "@/screens/first-light/workspace-list";
import { IconButton } from "@/ui/controls/icon-button";
import { X } from "@/ui/icons";

/** What stands in the sidebar, or in the panel that a compact window has in its place. */
export function AgentList({ onClose }: { onClose?: () => void }) {
  const { t } = useTranslation();
  const selected = parseHostWorkspaceRouteFromPathname(usePathname()) ?? undefined;
  return (
    <>
      <TitlebarSpace />
      <View>
        <TitlebarDragRegion />
        <Brand>
          <View style={styles.buttons}>
            <CommandMenu onRun={onClose} />
            {onClose && <IconButton icon={X} label={t("shell.menu.close")} hidesTooltip onPress={onClose} />}
          </View>
        </Brand>
      </View>
      <WorkspaceList selected={selected} onOpen={onClose} />
    </>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  buttons: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
}));
