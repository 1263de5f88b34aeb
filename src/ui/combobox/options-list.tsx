import { memo, useDeferredValue, useRef, type ReactNode } from "react";
import { Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ComboboxItem } from "./combobox-item";
import type { ComboboxOption, OptionsPosition } from "./combobox-options";
import type { ComboboxProps } from "./combobox-props";
import { useRevealedRow } from "./use-revealed-row";

interface OptionsListProps extends Pick<ComboboxProps, "renderOption"> {
  rows: readonly ComboboxOption[];
  position: OptionsPosition;
  value: string;
  activeId: string | undefined;
  emptyText: string;
  /** Must stay the same, or all rows are drawn with each change. */
  onSelect: (id: string) => void;
}

/** More rows than any picker shows at once. */
const FIRST_ROWS = 40;

export function OptionsList({ rows, position, value, activeId, emptyText, onSelect, renderOption }: OptionsListProps) {
  const list = useRef<HostInstance>(null);
  // Thousands of rows take their time: the picker is there before them, and the next letter does not wait for them.
  const drawn = useDeferredValue(
    rows,
    position === "above-search" ? rows.slice(-FIRST_ROWS) : rows.slice(0, FIRST_ROWS),
  );
  useRevealedRow(list, drawn, activeId);
  if (drawn.length === 0) return <ComboboxEmpty>{emptyText}</ComboboxEmpty>;
  return (
    <View ref={list}>
      {drawn.map((option) => (
        <OptionRow
          key={option.id}
          option={option}
          selected={option.id === value}
          active={option.id === activeId}
          onSelect={onSelect}
          renderOption={renderOption}
        />
      ))}
    </View>
  );
}

interface OptionRowProps extends Pick<OptionsListProps, "onSelect" | "renderOption"> {
  option: ComboboxOption;
  selected: boolean;
  active: boolean;
}

const OptionRow = memo(({ option, selected, active, onSelect, renderOption }: OptionRowProps) => {
  const state = { selected, active, onPress: () => onSelect(option.id) };
  const { label, description, kind } = option;
  return (
    <View>
      {renderOption ? (
        renderOption({ option, ...state })
      ) : (
        <ComboboxItem label={label} description={description} kind={kind} {...state} />
      )}
    </View>
  );
});

/** Says that a picker has nothing to choose from. */
export function ComboboxEmpty({ children }: { children: ReactNode }) {
  return (
    <Text testID="combobox-empty-text" style={styles.empty}>
      {children}
    </Text>
  );
}

const styles = StyleSheet.create(({ colors, fontSize, spacing }) => ({
  empty: {
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[4],
    color: colors.foregroundMuted,
    fontSize: fontSize.base,
    textAlign: "center",
  },
}));
