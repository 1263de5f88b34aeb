import { memo, useState, type ReactNode } from "react";
import { Text, View, type Role } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useActiveRow } from "../row/use-active-row";
import { ComboboxItem } from "./combobox-item";
import type { ComboboxOption, OptionsPosition } from "./combobox-options";
import type { ComboboxProps } from "./combobox-props";
import { ListEnd } from "./list-end";

interface OptionsListProps extends Pick<ComboboxProps, "renderOption"> {
  hasButtonsInRows: boolean | undefined;
  rows: readonly ComboboxOption[];
  position: OptionsPosition;
  value: string;
  /** -1: none is highlighted. */
  activeIndex: number;
  /** Otherwise the list scrolls to the highlighted row. */
  isActiveInSight: boolean;
  /** The pointer has moved on the row. Must stay the same. */
  onActivate?: (id: string) => void;
  emptyText: string;
  /** Must stay the same, or all rows are drawn with each change. */
  onSelect: (id: string) => void;
}

/** React Native's types do not know it. */
const LISTBOX = "listbox" as string as Role;

/** More rows than a picker shows at once, and how many come at a time when that is not enough. */
const FIRST_ROWS = 40;
const MORE_ROWS = 100;

export function OptionsList({
  rows,
  position,
  value,
  activeIndex,
  isActiveInSight,
  onActivate,
  emptyText,
  onSelect,
  renderOption,
  hasButtonsInRows = false,
}: OptionsListProps) {
  const list = useActiveRow(activeIndex, { list: rows, isInSight: isActiveInSight });
  const [reached, setReached] = useState({ rows, count: FIRST_ROWS });
  if (rows.length === 0) return <ComboboxEmpty>{emptyText}</ComboboxEmpty>;

  // Thousands of rows would keep each typed letter waiting.
  const wanted = Math.max(reached.rows === rows ? reached.count : 0, activeIndex + FIRST_ROWS);
  const count = position === "above-search" ? rows.length : wanted;
  return (
    <View ref={list} role={hasButtonsInRows ? "list" : LISTBOX}>
      {rows.slice(0, count).map((option, index) => (
        <OptionRow
          key={option.id}
          option={option}
          selected={option.id === value}
          active={index === activeIndex}
          onActivate={onActivate}
          onSelect={onSelect}
          renderOption={renderOption}
          hasButtonsInRows={hasButtonsInRows}
        />
      ))}
      {count < rows.length && <ListEnd key={count} onReached={() => setReached({ rows, count: count + MORE_ROWS })} />}
    </View>
  );
}

interface OptionRowProps extends Pick<OptionsListProps, "onSelect" | "onActivate" | "renderOption"> {
  option: ComboboxOption;
  selected: boolean;
  active: boolean;
  hasButtonsInRows: boolean;
}

const listItem = { role: "listitem" } as const;

const OptionRow = memo((row: OptionRowProps) => {
  const { option, selected, active, onActivate, onSelect, renderOption } = row;
  const state = { selected, active, onPress: () => onSelect(option.id) };
  const { label, description, kind } = option;
  // Only a pointer that moves counts: under one that rests, the arrow keys can scroll another row.
  const activate = active || !onActivate ? undefined : () => onActivate(option.id);
  return (
    <View
      {...(row.hasButtonsInRows ? listItem : { role: "option", "aria-selected": selected })}
      onPointerMove={activate}
    >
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

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  empty: {
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[4],
    color: colors.foregroundMuted,
    ...text.body,
    textAlign: "center",
  },
}));
