import { useRef, useState } from "react";
import { Pressable, Text, View, type HostInstance } from "react-native";
import { ScrollView } from "@/ui/scroll-view";
import { StyleSheet } from "react-native-unistyles";
import { HostStatusDotSlot } from "@/chrome/host-status-dot";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import { useHosts } from "@/host-runtime/use-hosts";
import { dispatchDesktopKey } from "@/ui/combobox/dispatch-desktop-key";
import { isControlFocused } from "@/ui/combobox/focused-control";
import { SearchInput } from "@/ui/text-input/search-input";
import { useRevealedRow } from "@/ui/combobox/use-revealed-row";
import { Server } from "@/ui/icons";
import { TopPanel } from "@/ui/overlays/top-panel";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useHostChooserStore, type HostChooserRequest } from "./host-chooser-store";

/** Asks which host is meant. Mounted once; whoever needs an answer calls `useHostChooser`. */
export function HostChooserModal() {
  const { request, requestCount } = useHostChooserStore();
  // A request made while one is answered starts with an empty search.
  return request && <OpenHostChooser key={requestCount} {...request} />;
}

export function matchesHostQuery({ label, serverId }: Pick<HostProfile, "label" | "serverId">, query: string): boolean {
  const wanted = query.trim().toLowerCase();
  return [label, serverId].some((text) => text.toLowerCase().includes(wanted));
}

const { close } = useHostChooserStore.getState();

function OpenHostChooser({ title, serverIds, onChooseHost }: HostChooserRequest) {
  const hosts = useHosts();
  const [query, setQuery] = useState("");
  const [movedTo, setMovedTo] = useState(0);
  const list = useRef<HostInstance>(null);
  const rows = serverIds
    .map((serverId) => hosts.find((host) => host.serverId === serverId))
    .filter((host) => host !== undefined)
    .filter((host) => matchesHostQuery(host, query));
  const activeIndex = Math.max(0, Math.min(movedTo, rows.length - 1));

  useRevealedRow(list, rows, activeIndex);

  function choose(serverId: string) {
    close();
    onChooseHost(serverId);
  }
  return (
    <TopPanel
      label={title}
      onClose={close}
      onKeyDown={(event) =>
        (rows.length > 0 || event.key === "Escape") &&
        dispatchDesktopKey(event, {
          rows: rows.map(({ serverId, label }) => ({ id: serverId, label })),
          activeIndex,
          setActiveIndex: setMovedTo,
          select: choose,
          close,
          isControlFocused: isControlFocused(),
        })
      }
    >
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      <SearchInput
        placeholder="Search hosts..."
        autoFocus
        onChangeText={(text) => {
          setQuery(text);
          setMovedTo(0);
        }}
      />
      <ScrollView style={styles.list} showsVerticalScrollIndicator={false}>
        <View ref={list}>
          {rows.map((host, index) => (
            <HostChooserRow key={host.serverId} host={host} active={index === activeIndex} onChooseHost={choose} />
          ))}
        </View>
        {rows.length === 0 && <Text style={styles.nothing}>No matching hosts</Text>}
      </ScrollView>
    </TopPanel>
  );
}

interface RowProps {
  host: HostProfile;
  active: boolean;
  onChooseHost: (serverId: string) => void;
}

function HostChooserRow({ host: { serverId, label }, active, onChooseHost }: RowProps) {
  return (
    <Pressable
      role="button"
      aria-current={active}
      onPress={() => onChooseHost(serverId)}
      style={({ pressed, hovered }: { pressed: boolean; hovered?: boolean }) => [
        styles.row,
        (active || hovered || pressed) && styles.lit,
      ]}
    >
      <HostStatusDotSlot serverId={serverId} />
      <View style={styles.names}>
        <Text numberOfLines={1} style={styles.label}>
          {label}
        </Text>
        <Text numberOfLines={1} style={styles.serverId}>
          {serverId}
        </Text>
      </View>
      <ThemedIcon icon={Server} size={16} color={foregroundMuted} />
    </Pressable>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  title: { padding: spacing[3], color: colors.foreground, ...text.bodyStrong },
  list: { flexGrow: 0, maxHeight: 420 },
  nothing: { padding: spacing[4], textAlign: "center", color: colors.foregroundMuted, ...text.body },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[3],
    minHeight: 56,
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[2],
  },
  lit: { backgroundColor: colors.surface1 },
  names: { flex: 1, minWidth: 0 },
  label: { color: colors.foreground, ...text.body },
  serverId: { color: colors.foregroundMuted, ...text.caption },
}));
