import { memo } from "react";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { File, Folder } from "../icons";
import { rowHighlightStyle } from "../row/row-highlight";
import { useActiveRow } from "../row/use-active-row";
import { ICON_SIZE } from "../theme/scales";
import { foregroundMuted, ThemedIcon } from "../themed-icon";
import type { AutocompleteOption } from "./autocomplete-option";

interface Props<Option> {
  option: Option;
  isSelected: boolean;
  /** Must stay the same, or all rows are drawn with each change. */
  onSelect: (option: Option) => void;
}

/** Some programs put a sign of their own before their texts. */
export function removeBoltGlyphs(text: string | undefined): string | undefined {
  return text?.replaceAll(/\u26A1|\uFE0F/g, "").trim() || undefined;
}

function DrawnRow<Option extends AutocompleteOption>({ option, isSelected, onSelect }: Props<Option>) {
  const { kind } = option;
  const row = useActiveRow(isSelected, { list: option });
  const isCommand = kind === "command";
  const description = removeBoltGlyphs(option.description);
  const detail = isCommand ? undefined : removeBoltGlyphs(option.detail);
  return (
    <Pressable
      ref={row}
      role="option"
      aria-selected={isSelected}
      // The keys of the text field lead here.
      tabIndex={-1}
      onPress={() => onSelect(option)}
      style={({ pressed }) => [styles.row, rowHighlightStyle({ pressed, active: isSelected }, { hovers: true })]}
    >
      {!isCommand && (
        <View style={styles.slot}>
          <ThemedIcon icon={kind === "file" ? File : Folder} size={ICON_SIZE.sm} color={foregroundMuted} />
        </View>
      )}
      <View style={isCommand ? styles.line : styles.lines}>
        <View style={styles.heading}>
          <Text numberOfLines={1} style={styles.label}>
            {removeBoltGlyphs(option.label) ?? option.label}
          </Text>
          {detail && (
            <Text numberOfLines={1} style={styles.description}>
              {detail}
            </Text>
          )}
        </View>
        {description && (
          <Text numberOfLines={1} style={[styles.description, isCommand && styles.rest]}>
            {description}
          </Text>
        )}
      </View>
    </Pressable>
  );
}

export const AutocompleteRow = memo(DrawnRow) as typeof DrawnRow;

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    minHeight: { xs: 44, md: 36 },
    marginHorizontal: spacing[1],
    paddingHorizontal: spacing[2],
    paddingVertical: spacing[1],
    borderRadius: borderRadius.md,
    _web: { scrollMarginBlock: spacing[1] },
  },
  slot: { width: 18, alignItems: "center" },
  line: { flex: 1, minWidth: 0, flexDirection: "row", alignItems: "baseline", gap: spacing[2] },
  lines: { flex: 1, minWidth: 0 },
  heading: { flexShrink: 1, minWidth: 0, flexDirection: "row", alignItems: "baseline", gap: spacing[2] },
  label: { flexShrink: 1, minWidth: 0, color: colors.foreground, ...text.body },
  description: { flexShrink: 1, minWidth: 0, color: colors.foregroundMuted, ...text.caption },
  rest: { flex: 1 },
}));
