import { useState, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { toErrorMessage } from "@/base/error-message";
import type { DaemonClient } from "@/client/daemon-client";
import type { PluginAttachmentSource } from "@/protocol/plugin-sdk";
import type { InstalledPlugin } from "@/plugins/records/installed-plugin";
import { useInstalledPlugins } from "@/plugins/registry/use-installed-plugins";
import { searchPluginAttachments } from "@/plugins/runtime/search-attachments";
import { useFetchQuery } from "@/replica/server-data/use-server-data";
import { createPluginResourceAttachment, type PluginResourceAttachment } from "@/session/plugin-resource-attachment";
import { Combobox } from "@/ui/combobox/combobox";

interface ChosenSource {
  plugin: InstalledPlugin;
  source: PluginAttachmentSource;
}

interface Options {
  serverId: string;
  client: DaemonClient | null;
  isConnected: boolean;
  anchorRef: RefObject<HostInstance | null>;
  /** Attaches it, or takes it out again. */
  onToggle: (attachment: PluginResourceAttachment) => void;
  onClose: () => void;
}

/** The places from which plugins let a person attach something, and the search in the one that was chosen. */
export function usePluginAttachmentPicker({ serverId, onClose, ...picker }: Options) {
  const [chosen, setChosen] = useState<string | null>(null);
  const sources = useInstalledPlugins()
    .filter((plugin) => plugin.serverId === serverId)
    .flatMap((plugin) =>
      plugin.attachmentSources.map((source) => ({ key: `${plugin.id}/${source.id}`, plugin, source })),
    );
  const current = sources.find(({ key }) => key === chosen);
  function close() {
    setChosen(null);
    onClose();
  }
  return {
    sources: sources.map(({ key, source }) => ({
      id: `plugin:${key}`,
      label: `Attach ${source.title}`,
      icon: source.icon,
      onSelect: () => setChosen(key),
    })),
    picker: current && (
      <SourcePicker
        {...picker}
        key={current.key}
        plugin={current.plugin}
        source={current.source}
        serverId={serverId}
        onClose={close}
      />
    ),
  };
}

type PickerProps = Options & ChosenSource;

function SourcePicker({ serverId, client, isConnected, anchorRef, plugin, source, onToggle, onClose }: PickerProps) {
  const [text, setText] = useState("");
  const query = text.trim();
  const { data, error, isFetching } = useFetchQuery(
    {
      queryKey: ["plugin-attachment-search", serverId, plugin.id, source.id, query],
      async queryFn() {
        if (!client) throw new Error("Plugin host is offline");
        const invoke = (method: string, input: unknown) => client.invokePluginRpc(plugin.id, method, input);
        return searchPluginAttachments(source, invoke, query);
      },
      enabled: isConnected,
      dataShape: "list",
      staleTimeMs: 30_000,
    },
    plugin.queryClient,
  );
  const items = error ? [] : (data?.items ?? []);
  const options = items.map(({ id, identifier, title, subtitle }) => ({
    id,
    label: `${identifier} ${title}`,
    ...(subtitle !== undefined && { description: subtitle }),
  }));

  function choose(id: string) {
    const item = items.find((each) => each.id === id);
    if (!item) return;
    const { id: sourceId, title: sourceTitle, icon: sourceIcon } = source;
    onToggle(createPluginResourceAttachment({ pluginId: plugin.id, sourceId, sourceTitle, sourceIcon }, item));
  }
  return (
    <Combobox
      open
      onOpenChange={(isOpen) => {
        if (!isOpen) onClose();
      }}
      anchorRef={anchorRef}
      options={options}
      value=""
      onSelect={choose}
      searchable
      onSearchQueryChange={setText}
      searchPlaceholder={source.searchPlaceholder}
      title={source.pickerTitle}
      emptyText={error ? toErrorMessage(error) : isFetching ? "Searching..." : "No results"}
      desktopPlacement="top-start"
    />
  );
}
