/*
 * Lets the user narrow the list to one provider, through a button that opens a menu. The choice
 * itself is held by the parent: it comes in as `selected` and leaves through `onSelect`, while
 * only the open state is kept here. Button and menu draw their icons through the same
 * `FilterIcon`, so both show a provider alike.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useProviderIcon } from "@/providers/icons/use-provider-icon";
import { Combobox } from "@/ui/combobox/combobox";
import { ComboboxItem } from "@/ui/combobox/combobox-item";
import { ComboboxTrigger } from "@/ui/combobox/combobox-trigger";
import { Layers } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { ALL_FILTER_VALUE } from "./session-texts";

interface Props {
  serverId: string;
  /** In the order shown. */
  providers: readonly string[];
  /**
   * May lack a provider, which then goes by its id.
   */
  labels: ReadonlyMap<string, string>;
  /** A provider, or `ALL_FILTER_VALUE`. */
  selected: string;
  onSelect: (selected: string) => void;
}

export function ProviderFilter({ serverId, providers, labels, selected, onSelect }: Props) {
  const { t } = useTranslation();
  // The menu is placed by this button, so both have to share the ref.
  const trigger = useRef<HostInstance>(null);
  const [isOpen, setOpen] = useState(false);
  // The entry for all comes first and has an id of its own, so that it can be selected like a
  // provider.
  const options = [
    { id: ALL_FILTER_VALUE, label: t("importSession.filters.all") },
    ...providers.map((provider) => ({ id: provider, label: labels.get(provider) ?? provider })),
  ];
  // A selection that is not among the options reads as all, so the button does not go without a
  // name.
  const label = options.find(({ id }) => id === selected)?.label ?? t("importSession.filters.all");
  return (
    <>
      <ComboboxTrigger
        ref={trigger}
        accessibilityLabel={`Filter: ${label}`}
        aria-expanded={isOpen}
        onPress={() => setOpen(!isOpen)}
        style={styles.trigger}
      >
        <FilterIcon serverId={serverId} value={selected} />
        <Text numberOfLines={1} style={styles.label}>
          {label}
        </Text>
      </ComboboxTrigger>
      <Combobox
        title="Filter by provider"
        options={options}
        value={selected}
        searchable={false}
        anchorRef={trigger}
        desktopPlacement="bottom-start"
        open={isOpen}
        onOpenChange={setOpen}
        onSelect={onSelect}
        renderOption={({ option, ...row }) => (
          <ComboboxItem
            {...row}
            label={option.label}
            leadingSlot={<FilterIcon serverId={serverId} value={option.id} />}
          />
        )}
      />
    </>
  );
}

/**
 * The hook is called even for the entry for all, because hooks must run in the same order at each
 * drawing; its result is then left unused in favour of the layers icon.
 */
function FilterIcon({ serverId, value }: { serverId: string; value: string }) {
  const providerIcon = useProviderIcon(value, serverId);
  return <ThemedIcon icon={value === ALL_FILTER_VALUE ? Layers : providerIcon} size={14} color={foregroundMuted} />;
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  trigger: { alignSelf: "flex-start", minHeight: { xs: 44, md: 28 }, paddingRight: spacing[2] },
  label: { flexShrink: 1, color: colors.foregroundMuted, ...text.body },
}));
