/*
 * Draws the bottom strip of the sidebar: a wide row for adding a project, then small buttons for
 * hosts, import, help and settings. What a press does comes in through the actions prop, so column
 * and drawer share this code and differ only in what runs first. The host button alone keeps state
 * here, namely whether its picker is open.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { HostPicker } from "@/chrome/host-picker";
import { useHosts } from "@/host-runtime/use-hosts";
import { IconButton } from "@/ui/controls/icon-button";
import { FolderPlus, Import, Server, Settings } from "@/ui/icons";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";
import { SidebarHelpMenu } from "../help/sidebar-help-menu";
import { SidebarHeaderRow } from "../nav/sidebar-header-row";
import { useSessionImport } from "./session-import";
import type { SidebarActions } from "./sidebar-actions";

/** What belongs to the app as a whole. */
export function SidebarFooter({ actions }: { actions: SidebarActions }) {
  const { t } = useTranslation();
  // Follows the import port, so the button comes and goes as an importer does. The press itself
  // goes through actions.importSession, which looks the importer up again.
  const canImport = useSessionImport() !== null;
  const settingsKeys = useShortcutKeys("toggle-settings");
  return (
    <View style={styles.footer}>
      <View style={styles.addProject}>
        <SidebarHeaderRow
          variant="compact"
          icon={FolderPlus}
          label={t("sidebar.actions.addProject")}
          shortcutKeys={useShortcutKeys("new-agent")}
          testID="sidebar-add-project"
          onPress={actions.addProject}
        />
      </View>
      <View style={styles.buttons}>
        <SidebarHostPicker actions={actions} />
        {canImport && (
          <IconButton
            icon={Import}
            label={t("importSession.title")}
            testID="sidebar-import-session"
            onPress={actions.importSession}
          />
        )}
        <SidebarHelpMenu />
        <IconButton
          icon={Settings}
          label={t("sidebar.actions.settings")}
          shortcut={settingsKeys}
          testID="sidebar-settings"
          onPress={actions.openSettings}
        />
      </View>
    </View>
  );
}

/** Leads to the settings of each host, and shows how it is connected. */
function SidebarHostPicker({ actions }: { actions: SidebarActions }) {
  // Choosing a host and asking for its settings both end in openHostOverview, so here the picker
  // serves as a way to a host's settings and not as a choice that is kept.
  const { t } = useTranslation();
  const hosts = useHosts();
  // Held here because two parts change it: the button only opens, while the picker reports through
  // onOpenChange, which also covers closing.
  const [isOpen, setIsOpen] = useState(false);
  // Given to the button and to the picker, which uses it to place itself beside the button on wide
  // windows.
  const anchor = useRef<HostInstance>(null);
  return (
    <HostPicker
      hosts={hosts}
      value=""
      onSelect={actions.openHostOverview}
      open={isOpen}
      onOpenChange={setIsOpen}
      anchorRef={anchor}
      includeAddHost
      onAddHost={actions.addHost}
      showActiveConnection
      onOpenHostSettings={actions.openHostOverview}
      searchable
      title={t("sidebar.actions.hosts")}
      desktopPlacement="top-start"
      desktopMinWidth={240}
      addHostTestID="sidebar-host-add"
      hostOptionTestID={(serverId) => `sidebar-host-row-${serverId}`}
    >
      <IconButton
        ref={anchor}
        icon={Server}
        label={t("sidebar.actions.hosts")}
        open={isOpen}
        testID="sidebar-hosts-trigger"
        onPress={() => setIsOpen(true)}
      />
    </HostPicker>
  );
}

/**
 * The project row takes whatever room is free but asks for at least 120. If the buttons need 150,
 * both fit on one line as long as there is room for 120 + 150 and the gap; below that the buttons
 * wrap to a second line, where the automatic margin keeps them at the right. As flexShrink is 0,
 * the buttons are not squeezed instead.
 */
const styles = StyleSheet.create(({ colors, spacing }) => ({
  footer: {
    flexDirection: "row",
    // In the narrowest sidebars the buttons have a line to themselves.
    flexWrap: "wrap",
    alignItems: "center",
    gap: spacing[2],
    padding: spacing[2],
    borderTopWidth: 1,
    borderColor: colors.border,
  },
  addProject: { flex: 1, minWidth: 120 },
  // Between two buttons there is room for a finger on either.
  buttons: { marginLeft: "auto", flexDirection: "row", flexShrink: 0, gap: { xs: spacing[3], md: spacing[0.5] } },
}));
