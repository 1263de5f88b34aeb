/*
 * Turns the props of a picker's row into those of a ListRow: an icon or slot before the text, a
 * check mark and slot after it. Everything else is passed through unchanged.
 */
import type { ComponentType, ReactNode } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Check, File, Folder } from "../icons";
import { ListRow, type ListRowProps } from "../row/list-row";
import { foregroundMuted, ThemedIcon } from "../themed-icon";

/**
 * The key type admits undefined so that a missing kind can be looked up too; it finds nothing,
 * like an unknown kind.
 */
const kindIcons = new Map<string | undefined, ComponentType<{ size: number; color: string }>>([
  ["directory", Folder],
  ["file", File],
]);

interface ComboboxItemProps extends Pick<
  ListRowProps,
  "label" | "description" | "isTall" | "active" | "disabled" | "accessibilityLabel" | "onPress" | "testID"
> {
  /** "directory" and "file" show an icon. */
  kind?: string;
  /** In the icon's place. */
  leadingSlot?: ReactNode;
  /**
   * Comes after the check mark, whose 16 wide column is then kept even in unselected rows, so that
   * the slots line up.
   */
  trailingSlot?: ReactNode;
  /** The current choice. */
  selected?: boolean;
}

/** The usual row of a picker. */
export function ComboboxItem({ kind, leadingSlot, trailingSlot, selected, ...row }: ComboboxItemProps) {
  const icon = kindIcons.get(kind);
  return (
    <ListRow
      {...row}
      selected={selected}
      leading={leadingSlot ?? (icon && <ThemedIcon icon={icon} size={16} color={foregroundMuted} />)}
      trailing={
        <>
          {(selected || trailingSlot) && (
            <View style={styles.slot}>{selected && <ThemedIcon icon={Check} size={16} color={foregroundMuted} />}</View>
          )}
          {trailingSlot}
        </>
      }
    />
  );
}

const styles = StyleSheet.create({ slot: { width: 16, alignItems: "center", justifyContent: "center" } });
