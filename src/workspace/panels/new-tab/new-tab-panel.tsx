import { useRef } from "react";
import { Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { HostAbsenceNotice } from "@/chrome/host-absence/host-absence-notice";
import { usePaneContext, usePaneFocus } from "@/panels/panes/pane-context";
import { useTakesKeyboard } from "@/panels/panes/use-takes-keyboard";
import { definePanel } from "@/panels/registry/panel-registry";
import { IconButton } from "@/ui/controls/icon-button";
import { Pencil, Plus } from "@/ui/icons";
import { useKeyboardActionHandler } from "@/ui/keyboard/use-keyboard-action-handler";
import { ListRow } from "@/ui/row/list-row";
import { ScrollView } from "@/ui/scroll-view";
import type { WorkspaceTabLaunchGroup } from "../../launcher/launch-catalog";
import { LaunchItemIcon, LaunchItemShortcut } from "../../launcher/launch-item-parts";
import { useWorkspaceTabLaunchCatalog } from "../../launcher/new-tab-launcher";
import { useLauncherFocus } from "./launcher-focus";

/** By action: the items that it stands for, of which the first that is there counts. */
const itemsByAction = new Map([
  ["workspace.agent.new", ["agent"]],
  ["workspace.tab.target.agent", ["agent"]],
  ["workspace.terminal.new", ["terminal"]],
  ["workspace.browser.new", ["browser"]],
  ["workspace.tab.target.browser", ["browser"]],
  ["workspace.tab.target.changes", ["changes", "diff"]],
  ["workspace.tab.target.files", ["files"]],
]);
/** What is not there to choose is looked for elsewhere: the explorer may show it. */
const passedOn = ["workspace.tab.target.changes", "workspace.tab.target.files"];

/** A tab in which nothing is open yet: offers what it can become. */
function NewTabPanel() {
  const { serverId, host, tabId } = usePaneContext();
  const { isInteractive } = usePaneFocus();
  const takesKeyboard = useTakesKeyboard();
  const isExplorer = host === "explorer";
  const groups = useWorkspaceTabLaunchCatalog({ serverId, host, purpose: isExplorer ? "supporting" : "primary" });
  const panel = useRef<HostInstance>(null);
  useLauncherFocus(panel, { isInteractive, takesKeyboard });
  const destination = { kind: "replace" as const, tabId };
  useKeyboardActionHandler({
    handlerId: `new-tab:${tabId}`,
    actions: [...itemsByAction.keys()],
    enabled: isInteractive && !isExplorer,
    priority: 250,
    handle({ id }) {
      const items = groups.flatMap((group) => group.items);
      const item = itemsByAction.get(id)?.flatMap((wanted) => items.find((other) => other.id === wanted) ?? [])[0];
      item?.launch(destination);
      return Boolean(item) || !passedOn.includes(id);
    },
  });
  return (
    <ScrollView contentContainerStyle={styles.content}>
      <View ref={panel} style={styles.page} testID="workspace-new-tab-panel">
        {!isExplorer && <HostAbsenceNotice serverId={serverId} />}
        {groups.map((group) => (
          <View key={group.id} role="group" aria-label={group.label ?? undefined} style={styles.group}>
            <GroupHeader group={group} />
            {group.items.map((item) => (
              <View key={item.id} dataSet={launcherRow}>
                <ListRow
                  label={item.label}
                  leading={<LaunchItemIcon item={item} size={16} />}
                  trailing={item.shortcutActionId && <LaunchItemShortcut item={item} />}
                  disabled={item.disabled}
                  hovers
                  style={styles.row}
                  testID={`workspace-new-tab-${item.id}`}
                  onPress={() => item.launch(destination)}
                />
              </View>
            ))}
          </View>
        ))}
      </View>
    </ScrollView>
  );
}

const launcherRow = { launcherRow: "true" };

function GroupHeader({ group: { label, accessory } }: { group: WorkspaceTabLaunchGroup }) {
  if (!label) return null;
  return (
    <View style={styles.header}>
      <Text style={styles.label}>{label}</Text>
      {accessory && (
        <IconButton
          icon={Pencil}
          label={accessory.label}
          size="small"
          testID={`workspace-new-tab-${accessory.id}`}
          onPress={accessory.run}
        />
      )}
    </View>
  );
}

const newTab = "workspace.tabs.actions.newTab";

export const newTabPanelRegistration = definePanel("new_tab", {
  component: NewTabPanel,
  presentation: { label: (t) => t(newTab), subtitle: (t) => t(newTab), tooltip: (t) => t(newTab), icon: Plus },
});

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  content: { flexGrow: 1 },
  page: { flexGrow: 1, alignItems: "center", justifyContent: "center", gap: spacing[12], padding: spacing[4] },
  group: { width: "100%", maxWidth: 380, gap: spacing[1] },
  header: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    paddingHorizontal: spacing[3],
  },
  label: { color: colors.foregroundMuted, ...text.caption },
  row: { minHeight: 44 },
}));
