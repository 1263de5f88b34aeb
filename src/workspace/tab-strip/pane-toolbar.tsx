/*
 * Draws the controls at the end of a pane's row of tabs, and a separate button for leaving focus
 * mode. Neither component keeps state: the caller says what is shown and whether the pane is
 * maximized, and every press goes back through a callback. Splitting sits in a menu that shows its
 * shortcuts, while maximizing is a button of its own.
 */
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { IconButton } from "@/ui/controls/icon-button";
import { Columns2, Ellipsis, Maximize2, Minimize2, Rows2, X } from "@/ui/icons";
import { Shortcut } from "@/ui/keyboard/shortcut";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem } from "@/ui/menu/dropdown-menu";
import { IconMenuTrigger } from "@/ui/menu/icon-menu-trigger";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

interface Props {
  showSplitActions: boolean;
  showMaximizeAction: boolean;
  /**
   * Chooses the icon, the label and the test id of one button, so a test has to look for
   * "workspace-restore-pane" once the pane is maximized.
   */
  paneMaximized: boolean;
  onSplitRight: () => void;
  onSplitDown: () => void;
  /**
   * Serves both directions; the caller has to work out from its own state whether to maximize or
   * restore.
   */
  onTogglePaneMaximized: () => void;
}

/** What can be done to a pane, at the end of its row of tabs. */
export function WorkspacePaneToolbarActions(props: Props) {
  const { t } = useTranslation();
  // Both hooks run before the early return below, and even when the split menu is hidden, because
  // React needs the same hooks in the same order on each render.
  const rightKeys = useShortcutKeys("workspace-pane-split-right");
  const downKeys = useShortcutKeys("workspace-pane-split-down");
  const { showSplitActions, showMaximizeAction, paneMaximized } = props;
  // An empty group would still take up room: 2 of padding on both sides and a margin of 3 make 7
  // px after the tabs.
  if (!showSplitActions && !showMaximizeAction) return null;
  return (
    <View style={styles.group}>
      {showMaximizeAction && (
        <IconButton
          icon={paneMaximized ? Minimize2 : Maximize2}
          label={t(paneMaximized ? "workspace.tabs.actions.restorePane" : "workspace.tabs.actions.maximizePane")}
          size="small"
          active={paneMaximized}
          testID={paneMaximized ? "workspace-restore-pane" : "workspace-maximize-pane"}
          onPress={props.onTogglePaneMaximized}
        />
      )}
      {showSplitActions && (
        <DropdownMenu>
          <IconMenuTrigger
            icon={Ellipsis}
            label={t("workspace.git.actions.moreActions")}
            size="small"
            testID="workspace-split-pane-menu"
          />
          <DropdownMenuContent
            side="bottom"
            align="end"
            offset={4}
            width={220}
            testID="workspace-split-pane-menu-content"
          >
            <DropdownMenuItem
              leading={<ThemedIcon icon={Columns2} size={14} color={foregroundMuted} />}
              trailing={rightKeys && <Shortcut chord={rightKeys} />}
              testID="workspace-split-pane-right"
              onSelect={props.onSplitRight}
            >
              {t("workspace.tabs.actions.splitRight")}
            </DropdownMenuItem>
            <DropdownMenuItem
              leading={<ThemedIcon icon={Rows2} size={14} color={foregroundMuted} />}
              trailing={downKeys && <Shortcut chord={downKeys} />}
              testID="workspace-split-pane-down"
              onSelect={props.onSplitDown}
            >
              {t("workspace.tabs.actions.splitDown")}
            </DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
      )}
    </View>
  );
}

/** In focus mode no other control is there to leave that mode. */
export function WorkspaceExitFocusModeButton({ visible, onPress }: { visible: boolean; onPress: () => void }) {
  const { t } = useTranslation();
  const keys = useShortcutKeys("toggle-focus");
  // This has to stay below the hooks, since visibility can change while the component is mounted.
  if (!visible) return null;
  return (
    <View style={styles.exit}>
      <IconButton
        icon={X}
        label={t("workspace.tabs.actions.exitFocusMode")}
        size="small"
        shortcut={keys}
        testID="workspace-exit-focus-mode"
        onPress={onPress}
      />
    </View>
  );
}

/**
 * The line on the right edge of the exit button's box parts it from what follows; the full height
 * lets that line run from top to bottom.
 */
const styles = StyleSheet.create(({ colors }) => ({
  group: { flexDirection: "row", alignItems: "center", gap: 1, paddingHorizontal: 2, marginRight: 3 },
  exit: {
    height: "100%",
    justifyContent: "center",
    paddingHorizontal: 2,
    borderRightWidth: 1,
    borderColor: colors.border,
  },
}));
