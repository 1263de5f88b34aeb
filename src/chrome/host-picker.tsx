/*
 * Lists hosts in a combobox, with optional entries for all hosts, adding one and enabling the
 * built-in daemon. The options are plain ids and labels; the id later decides which row is drawn
 * and which callback hears the choice. Each host's row reads its own connection by server id, so
 * the options needn't carry it. Whether the list is open, and what is chosen, is the caller's to
 * keep.
 */
import { useMemo, type ReactNode, type RefObject } from "react";
import { useTranslation } from "react-i18next";
import { View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useLocalDaemonServerId } from "@/host-runtime/desktop-daemon/use-local-daemon-server-id";
import { orderHostsLocalFirst } from "@/host-runtime/hosts/host-order";
import { hasNamesake } from "@/host-runtime/hosts/host-names";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import { useHostRuntimeActiveConnection } from "@/host-runtime/use-host-runtime";
import { Combobox } from "@/ui/combobox/combobox";
import { ComboboxItem } from "@/ui/combobox/combobox-item";
import type { ComboboxProps, OptionRowState } from "@/ui/combobox/combobox-props";
import { IconButton } from "@/ui/controls/icon-button";
import { smallIconButtonChromeFrameSize } from "@/ui/controls/icon-button-chrome";
import { Plus, Server, Settings } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import {
  ADD_HOST_OPTION_ID,
  buildHostPickerOptions,
  distinguishHost,
  ENABLE_BUILT_IN_DAEMON_OPTION_ID,
  formatActiveConnectionLabel,
  systemHostOptions,
  type HostPickerExtras,
  type SystemHostOptionKind,
} from "./host-picker-options";
import { HostStatusDotSlot } from "./host-status-dot";

/**
 * `Object.keys` is typed as plain strings; the cast holds because the object is a constant with
 * just these keys.
 */
const systemKinds = Object.keys(systemHostOptions) as SystemHostOptionKind[];

/** Fewer hosts are found at a glance. */
const HOSTS_WITHOUT_SEARCH = 10;

interface HostPickerProps
  extends HostPickerExtras, Pick<ComboboxProps, "title" | "desktopPlacement" | "desktopMinWidth"> {
  hosts: readonly HostProfile[];
  /** A server id, `ALL_HOSTS_OPTION_ID`, or "" for none. */
  value: string;
  /**
   * Hears of hosts and of `ALL_HOSTS_OPTION_ID`. The other two entries are actions with callbacks
   * of their own, and don't become the value.
   */
  onSelect: (id: string) => void;
  /**
   * Not taken out by name below: it reaches the combobox with the rest of the props.
   */
  open: boolean;
  onOpenChange: (open: boolean) => void;
  anchorRef: RefObject<HostInstance | null>;
  onAddHost?: () => void;
  onEnableBuiltInDaemon?: () => void;
  /** Says of each host how it is reached. */
  showActiveConnection?: boolean;
  /** Gives each host a button for its settings. */
  onOpenHostSettings?: (serverId: string) => void;
  /** Offers a search where there are many hosts. */
  searchable?: boolean;
  addHostTestID?: string;
  hostOptionTestID?: (serverId: string) => string;
  /** The trigger. */
  children: ReactNode;
}

/** Picks one of the hosts, this machine's own first. */
export function HostPicker({
  hosts,
  value,
  onSelect,
  onOpenChange,
  includeAllHost,
  includeAddHost,
  includeEnableBuiltInDaemon,
  onAddHost,
  onEnableBuiltInDaemon,
  showActiveConnection = false,
  onOpenHostSettings,
  searchable = false,
  addHostTestID,
  hostOptionTestID,
  title,
  desktopPlacement = "bottom-start",
  children,
  ...combobox
}: HostPickerProps) {
  const { t } = useTranslation();
  const localServerId = useLocalDaemonServerId();
  // Hosts 0 and 1 with 1 as the local one, and all extras, give: all, 1, 0, add, enable. `t` is
  // among the dependencies so that the labels follow a change of language while the list is open.
  const options = useMemo(
    () =>
      buildHostPickerOptions(
        orderHostsLocalFirst(hosts, localServerId),
        { includeAllHost, includeAddHost, includeEnableBuiltInDaemon },
        t,
      ),
    [hosts, localServerId, includeAllHost, includeAddHost, includeEnableBuiltInDaemon, t],
  );

  // Doesn't close the list, since the combobox reports that itself after a choice.
  function select(id: string) {
    if (id === ADD_HOST_OPTION_ID) onAddHost?.();
    else if (id === ENABLE_BUILT_IN_DAEMON_OPTION_ID) onEnableBuiltInDaemon?.();
    else onSelect(id);
  }

  // The settings button lies outside the combobox's row, so a press on it is no choice and the
  // list has to be closed here.
  function openSettings(serverId: string) {
    onOpenHostSettings?.(serverId);
    onOpenChange(false);
  }

  function renderOption({ option: { id, label }, ...row }: OptionRowState) {
    // Ids alone tell system entries from hosts. This relies on their leading space, which no
    // server id has; a host with the same id would be drawn as a system entry.
    const kind = systemKinds.find((system) => systemHostOptions[system] === id);
    if (kind) {
      // Of the system entries only the one for adding a host can be given a test id.
      const testID = kind === "add" ? addHostTestID : undefined;
      return <SystemHostPickerOption kind={kind} testID={testID} {...row} />;
    }
    return (
      <HostPickerOption
        serverId={id}
        label={label}
        testID={hostOptionTestID?.(id)}
        showActiveConnection={showActiveConnection}
        isAmbiguous={hasNamesake(hosts, id)}
        onOpenHostSettings={onOpenHostSettings && openSettings}
        {...row}
      />
    );
  }

  return (
    <>
      {children}
      <Combobox
        {...combobox}
        options={options}
        value={value}
        onSelect={select}
        onOpenChange={onOpenChange}
        renderOption={renderOption}
        searchable={searchable && hosts.length > HOSTS_WITHOUT_SEARCH}
        searchPlaceholder={t("common.hostPicker.search")}
        title={title ?? t("common.hostPicker.title")}
        desktopPlacement={desktopPlacement}
      />
    </>
  );
}

/**
 * What the combobox says of a row, less the option itself, which `renderOption` has already taken
 * apart.
 */
type RowState = Omit<OptionRowState, "option"> & { testID?: string | undefined };

interface HostPickerOptionProps extends RowState {
  serverId: string;
  label: string;
  showActiveConnection: boolean;
  /** Another host has the same name. */
  isAmbiguous: boolean;
  /**
   * Its presence alone decides whether the row has a settings button and keeps room for it.
   */
  onOpenHostSettings?: (serverId: string) => void;
}

/** A host among a picker's options. */
export function HostPickerOption({
  serverId,
  label,
  showActiveConnection,
  isAmbiguous,
  onOpenHostSettings,
  ...row
}: HostPickerOptionProps) {
  const connection = useHostRuntimeActiveConnection(serverId);
  // Left undefined when not asked for or while there is no connection. A shared name overrides
  // this: such a host is always described, by its address or, behind a relay, by its id. A direct
  // `box:443` thus reads "box" either way.
  const where = showActiveConnection && connection ? formatActiveConnectionLabel(connection) : undefined;
  return (
    <>
      <ComboboxItem
        {...row}
        label={label}
        description={isAmbiguous ? distinguishHost(serverId, connection) : where}
        leadingSlot={<HostStatusDotSlot serverId={serverId} />}
        trailingSlot={onOpenHostSettings && <View style={styles.settingsPlace} />}
      />
      {onOpenHostSettings && (
        // The button lies over the row, since a button can't stand within another one.
        <View pointerEvents="box-none" style={styles.settings}>
          <IconButton
            icon={Settings}
            label={`Open ${label} settings`}
            size="small"
            hidesTooltip
            onPress={() => onOpenHostSettings(serverId)}
          />
        </View>
      )}
    </>
  );
}

/** What stands in the list beside the hosts. */
export function SystemHostPickerOption({ kind, ...row }: RowState & { kind: SystemHostOptionKind }) {
  const { t } = useTranslation();
  // Adding has the plus; the entries for all hosts and for the built-in daemon share the server
  // icon.
  const icon = kind === "add" ? Plus : Server;
  return (
    <ComboboxItem
      {...row}
      label={t(`common.hostPicker.${kind}`)}
      leadingSlot={<ThemedIcon icon={icon} size={ICON_SIZE.sm} color={foregroundMuted} />}
    />
  );
}

/**
 * `settingsPlace` is an empty space in the row, as wide as the button that lies over it, so that a
 * long label ends before the button. The overlay spans the height of the enclosing view to centre
 * the button, and its `box-none` lets presses beside the button through to the row.
 */
const styles = StyleSheet.create(({ spacing }) => ({
  settingsPlace: { width: smallIconButtonChromeFrameSize() },
  settings: {
    position: "absolute",
    top: 0,
    bottom: 0,
    right: spacing[3],
    justifyContent: "center",
  },
}));
