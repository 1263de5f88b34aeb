import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { Text, View, type Role, type ScrollViewInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { inlineDynamicStyle } from "../controls/inline-dynamic-style";
import { floatingLook } from "../overlays/floating-look";
import { ScrollView } from "../scroll-view";
import { useStableEvent } from "../use-stable-event";
import type { AutocompleteOption } from "./autocomplete-option";
import { AutocompleteRow, removeBoltGlyphs } from "./autocomplete-row";

export interface AutocompleteProps<Option extends AutocompleteOption> {
  options: readonly Option[];
  /** -1: none. */
  selectedIndex: number;
  onSelect: (option: Option) => void;
  isLoading?: boolean;
  errorMessage?: string | undefined;
  loadingText?: string;
  emptyText?: string;
  maxHeight?: number;
}

/** What can be put in the place of what is being typed. The list ends at its input, with the best match there. */
export function Autocomplete<Option extends AutocompleteOption>({
  options,
  selectedIndex,
  onSelect,
  isLoading = false,
  errorMessage,
  loadingText,
  emptyText,
  maxHeight = 220,
}: AutocompleteProps<Option>) {
  const { t } = useTranslation();
  const list = useRef<ScrollViewInstance>(null);
  const select = useStableEvent(onSelect);
  const panel = [floatingLook.surface, styles.panel, inlineDynamicStyle({ maxHeight })];
  const notice = (text: string, role: "status" | "alert") => (
    <View style={panel}>
      <Text role={role} style={styles.notice}>
        {text}
      </Text>
    </View>
  );
  if (isLoading) return notice(loadingText ?? t("common.states.loading"), "status");
  if (errorMessage) return notice(`${t("common.errors.error")}: ${errorMessage}`, "alert");
  if (options.length === 0) return notice(emptyText ?? t("common.empty.noResults"), "status");
  return (
    <>
      <CommandCard option={options[selectedIndex]} />
      <View style={panel}>
        <ScrollView
          ref={list}
          role={LISTBOX}
          tabIndex={-1}
          style={styles.list}
          contentContainerStyle={styles.rows}
          // On a page the selected row sees to that itself.
          onContentSizeChange={isWeb ? undefined : () => list.current?.scrollToEnd({ animated: false })}
        >
          {options.map((option, index) => (
            <AutocompleteRow key={option.id} option={option} isSelected={index === selectedIndex} onSelect={select} />
          ))}
        </ScrollView>
      </View>
    </>
  );
}

/** Pages know this role, though its type does not say so. */
const LISTBOX = "listbox" as string as Role;

/** What a row has no room for. */
function CommandCard({ option }: { option: AutocompleteOption | undefined }) {
  const description = removeBoltGlyphs(option?.description);
  const detail = removeBoltGlyphs(option?.detail);
  if (option?.kind !== "command" || !description) return null;
  return (
    // The selected row says the same to a screen reader.
    <View aria-hidden style={[floatingLook.surface, styles.card]}>
      <Text style={styles.label}>{removeBoltGlyphs(option.label) ?? option.label}</Text>
      {/* Some skills describe themselves at length, and the list needs room as well. */}
      <Text numberOfLines={5} style={styles.description}>
        {description}
      </Text>
      {detail && <Text style={styles.description}>{detail}</Text>}
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  panel: { flexShrink: 1, overflow: "hidden" },
  list: { flexGrow: 0, flexShrink: 1 },
  rows: { paddingVertical: spacing[1] },
  notice: { paddingHorizontal: spacing[3], paddingVertical: spacing[2], color: colors.foregroundMuted, ...text.body },
  card: { flexShrink: 0, gap: spacing[0.5], marginBottom: spacing[1], padding: spacing[3] },
  label: { color: colors.foreground, ...text.bodyStrong },
  description: { color: colors.foregroundMuted, ...text.caption },
}));
