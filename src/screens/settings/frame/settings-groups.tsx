/*
 * Lists the pages a person can open, as the sidebar of a wide window and as the content of the
 * root page. The app's sections come first; below them stand the sections of the active host with
 * a picker for it or, when no host is saved, the ways to get one. Rows don't navigate themselves
 * but call the frame's open, and the frame's view decides which row is active.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { HostPicker } from "@/chrome/host-picker";
import { HostStatusDotSlot } from "@/chrome/host-status-dot";
import { useLocalDaemonServerId } from "@/host-runtime/desktop-daemon/use-local-daemon-server-id";
import { orderHostsLocalFirst } from "@/host-runtime/hosts/host-order";
import { nameHost } from "@/host-runtime/hosts/host-names";
import { useHosts } from "@/host-runtime/use-hosts";
import type { HostSectionSlug, SettingsView } from "@/navigation/settings-routes";
import { useEnableBuiltInDaemonOption } from "@/screens/host-settings/built-in-daemon/use-enable-built-in-daemon-option";
import { SidebarHeaderRow } from "@/sidebar/nav/sidebar-header-row";
import { ComboboxTrigger } from "@/ui/combobox/combobox-trigger";
import { Plus, Server } from "@/ui/icons";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { appSections, isSectionAvailable } from "../app-sections";
import { hostSections } from "../host-sections";
import { useSettingsChoices } from "./settings-frame-context";

/**
 * Asks for availability when called rather than when the module loads.
 */
const offeredSections = () => appSections.filter(isSectionAvailable);

/** What the settings have to offer: the app's own pages, and those of one host. */
export function SettingsGroups() {
  const { t } = useTranslation();
  const { view, open, addHost } = useSettingsChoices();
  const hasHosts = useHosts().length > 0;
  // Passed as an initialiser, so the sections are filtered once per mount and the same list is
  // kept across renders. A section whose availability changes meanwhile appears or goes only after
  // a remount.
  const [sections] = useState(offeredSections);
  // Called here, above the branch, because both outcomes need it: the group hands it to the
  // picker, and the list without hosts draws its own row from it.
  const builtInDaemon = useEnableBuiltInDaemonOption();
  return (
    <View role="navigation" aria-label={t("settings.title")} style={styles.groups}>
      <View>
        <GroupLabel>{t("settings.groups.app")}</GroupLabel>
        {sections.map(({ id, icon }) => (
          <SidebarHeaderRow
            key={id}
            variant="compact"
            icon={icon}
            label={t(`settings.sections.${id}`)}
            isActive={view.kind === "section" && view.section === id}
            onPress={() => open({ kind: "section", section: id })}
          />
        ))}
      </View>
      {hasHosts ? (
        <HostGroup builtInDaemon={builtInDaemon} />
      ) : (
        <View>
          <SidebarHeaderRow variant="compact" icon={Plus} label={t("settings.addHost")} onPress={addHost} />
          {builtInDaemon.visible && (
            <SidebarHeaderRow
              variant="compact"
              icon={Server}
              label={t("settings.enableBuiltInDaemon")}
              onPress={builtInDaemon.onPress}
            />
          )}
        </View>
      )}
    </View>
  );
}

/**
 * Level two, below the page title, which is a heading of level one in a wide window.
 */
function GroupLabel({ children }: { children: string }) {
  return (
    <Text role="heading" aria-level={2} style={styles.label}>
      {children}
    </Text>
  );
}

/** The section that a page belongs to. */
function resolveHostSection(view: SettingsView): HostSectionSlug | null {
  // A project page marks the "projects" row and a plugin page the "plugins" row, though neither is
  // that section's own page. Root and app sections give null, which matches no row.
  if (view.kind === "host") return view.section;
  if (view.kind === "project") return "projects";
  return view.kind === "plugin" ? "plugins" : null;
}

/**
 * Derived from the hook, so the prop type follows whatever the hook returns.
 */
type BuiltInDaemonOption = ReturnType<typeof useEnableBuiltInDaemonOption>;

/**
 * Drawn only while at least one host is saved. Its rows act on the active host, while the picker
 * above them changes which host that is.
 */
function HostGroup({ builtInDaemon }: { builtInDaemon: BuiltInDaemonOption }) {
  const { t } = useTranslation();
  const { view, activeServerId, open, addHost } = useSettingsChoices();
  const current = resolveHostSection(view);
  return (
    <View>
      <GroupLabel>{t("settings.groups.host")}</GroupLabel>
      <HostChoice builtInDaemon={builtInDaemon} />
      {hostSections.map(({ id, labelKey, icon }) => (
        <SidebarHeaderRow
          key={id}
          variant="compact"
          icon={icon}
          label={t(labelKey)}
          isActive={id === current}
          onPress={() => {
            // Without an active host there is no route to build, so the row offers to add a host
            // instead of doing nothing.
            if (activeServerId === null) addHost();
            else open({ kind: "host", serverId: activeServerId, section: id });
          }}
        />
      ))}
    </View>
  );
}

/**
 * Shows the active host on a trigger and opens the picker from it. The choice goes to selectHost,
 * which may also move the current page over to the new host.
 */
function HostChoice({ builtInDaemon }: { builtInDaemon: BuiltInDaemonOption }) {
  const { t } = useTranslation();
  const { activeServerId, selectHost, addHost } = useSettingsChoices();
  const hosts = orderHostsLocalFirst(useHosts(), useLocalDaemonServerId());
  // A page may still be that of a host that was removed.
  const current = hosts.find(({ serverId }) => serverId === activeServerId) ?? hosts[0];
  // The whole list goes in along with the id. The group's title stands in should the list be
  // empty.
  const name = current ? nameHost(hosts, current.serverId) : t("settings.groups.host");
  const isCompact = useIsCompactFormFactor();
  // Ties the picker to the trigger, which gets the same ref.
  const anchor = useRef<HostInstance>(null);
  const [isOpen, setOpen] = useState(false);
  return (
    <HostPicker
      hosts={hosts}
      value={activeServerId ?? ""}
      onSelect={selectHost}
      open={isOpen}
      onOpenChange={setOpen}
      anchorRef={anchor}
      showActiveConnection
      includeAddHost
      onAddHost={addHost}
      includeEnableBuiltInDaemon={builtInDaemon.visible}
      onEnableBuiltInDaemon={builtInDaemon.onPress}
      title={t("settings.hostPicker.switchHost")}
      desktopMinWidth={isCompact ? undefined : 240}
    >
      <ComboboxTrigger
        ref={anchor}
        block
        accessibilityLabel={`${t("settings.hostPicker.switchHost")}: ${name}`}
        onPress={() => setOpen(true)}
        style={styles.host}
      >
        {current && <HostStatusDotSlot serverId={current.serverId} />}
        <Text numberOfLines={1} style={styles.hostName}>
          {name}
        </Text>
      </ComboboxTrigger>
    </HostPicker>
  );
}

const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing, text }) => ({
  groups: { gap: spacing[4] },
  label: { paddingHorizontal: spacing[2], paddingBottom: spacing[1], color: colors.foregroundMuted, ...text.caption },
  host: {
    minHeight: { xs: 44, md: 32 },
    marginBottom: spacing[1],
    paddingHorizontal: spacing[2],
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    borderRadius: borderRadius.md,
  },
  hostName: { flex: 1, minWidth: 0, color: colors.foreground, ...text.body },
}));
