/*
 * Shows the request held in the host chooser store as a searchable list and hands the chosen
 * server id back to whoever asked. `HostChooserModal` draws nothing while the store holds no
 * request, and otherwise mounts a chooser with its own search text and highlighted row. Typing
 * narrows the rows. A press and the keyboard both end in `choose`, which empties the store before
 * it calls back.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { HostStatusDotSlot } from "@/chrome/host-status-dot";
import { nameHost } from "@/host-runtime/hosts/host-names";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import { useHosts } from "@/host-runtime/use-hosts";
import { Server } from "@/ui/icons";
import { TopPanel } from "@/ui/overlays/top-panel";
import { dispatchDesktopKey } from "@/ui/row/dispatch-desktop-key";
import { ListRow } from "@/ui/row/list-row";
import { useActiveIndex } from "@/ui/row/use-active-index";
import { useActiveRow } from "@/ui/row/use-active-row";
import { ScrollView } from "@/ui/scroll-view";
import { useOpening } from "@/ui/sheets/use-opening";
import { SearchInput } from "@/ui/text-input/search-input";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useHostChooserStore, type HostChooserRequest } from "./host-chooser-store";

/** Asks which host is meant. Mounted once; code that needs an answer calls `useHostChooser`. */
export function HostChooserModal() {
  const { request } = useHostChooserStore();
  // A request made while one is answered starts with an empty search.
  const { key } = useOpening(request);
  // The key ties the search text and the highlight to one opening: a new key makes React drop the
  // old chooser with its state, where the same key would carry the old query over to the next
  // question.
  return request && <OpenHostChooser key={key} {...request} />;
}

/**
 * Finds the query anywhere in the label or the id, ignoring case and outer spaces: " S-" becomes
 * "s-", which is found in the id "s-1" but not in "Laptop" or "here". An empty query is part of
 * every text, so it keeps all hosts.
 */
export function matchesHostQuery({ label, serverId }: Pick<HostProfile, "label" | "serverId">, query: string): boolean {
  const wanted = query.trim().toLowerCase();
  return [label, serverId].some((text) => text.toLowerCase().includes(wanted));
}

/**
 * Read once as the module loads, which holds as long as the store keeps the same `close` for its
 * whole life.
 */
const { close } = useHostChooserStore.getState();

function OpenHostChooser({ title, serverIds, onChooseHost }: HostChooserRequest) {
  const { t } = useTranslation();
  const hosts = useHosts();
  const [query, setQuery] = useState("");
  // The order is that of the request, not of the saved hosts. An id without a saved host drops
  // out, also when the host is removed while the list is open. Names are resolved before the
  // search, so that it matches what the row shows.
  const rows = serverIds
    .filter((serverId) => hosts.some((host) => host.serverId === serverId))
    .map((serverId) => ({ serverId, label: nameHost(hosts, serverId) }))
    .filter((host) => matchesHostQuery(host, query));
  // Counts within the filtered rows, so the highlight and the rows given to the key handler must
  // come from the same `rows`.
  const { activeIndex, moveTo } = useActiveIndex(rows.length, 0, [query]);
  const list = useActiveRow(activeIndex, { list: rows });

  function choose(serverId: string) {
    // Closing comes first because the callback may ask the next question at once. The other way
    // round, this would close that new request.
    close();
    onChooseHost(serverId);
  }
  return (
    <TopPanel
      label={title}
      onClose={close}
      onKeyDown={(event) =>
        dispatchDesktopKey(
          { rows, activeIndex, setActiveIndex: moveTo, select: ({ serverId }) => choose(serverId), close },
          event.key,
          event,
        )
      }
    >
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      <SearchInput placeholder={t("hostChooser.search")} autoFocus onChangeText={setQuery} />
      <ScrollView style={styles.list} showsVerticalScrollIndicator={false}>
        <View ref={list} style={styles.rows}>
          {rows.map(({ serverId, label }, index) => (
            <ListRow
              key={serverId}
              label={label}
              description={serverId}
              accessibilityLabel={`${label}, ${serverId}`}
              leading={<HostStatusDotSlot serverId={serverId} />}
              trailing={<ThemedIcon icon={Server} size={16} color={foregroundMuted} />}
              isTall
              hovers
              active={index === activeIndex}
              onPress={() => choose(serverId)}
              style={styles.row}
            />
          ))}
        </View>
        {rows.length === 0 && <Text style={styles.nothing}>{t("hostChooser.noMatches")}</Text>}
      </ScrollView>
    </TopPanel>
  );
}

/**
 * The list is as high as its rows until it reaches 420 and then scrolls: with rows of at least 56,
 * no more than seven fit whole (7 × 56 = 392).
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  title: { padding: spacing[3], color: colors.foreground, ...text.bodyStrong },
  list: { flexGrow: 0, maxHeight: 420 },
  nothing: { padding: spacing[4], textAlign: "center", color: colors.foregroundMuted, ...text.body },
  rows: { paddingVertical: spacing[1] },
  row: { minHeight: 56 },
}));
