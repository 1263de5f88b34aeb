/*
 * Draws a menu row that leads to a sub-page and tells the surface where that page belongs. A press
 * opens the page through the menu's context at once, in a popover and in a sheet alike. Hovering
 * goes through the surface instead, whose timers decide when to open or close. The row's depth,
 * taken from the page around it, tells both ways which level of the path is meant.
 */
import { useEffect, useRef, type ReactNode } from "react";
import { Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ChevronRight } from "../icons";
import { foregroundMuted, ThemedIcon } from "../themed-icon";
import { useMenuContext, useMenuDepth } from "./menu-context";
import { MenuItem } from "./menu-item";
import { isSubPageOpen } from "./menu-path";
import { useMenuSurface } from "./menu-surface-context";
import { unlessFinger } from "./unless-finger";

export interface MenuSubTriggerProps {
  /** The page that it opens, one of the surface's `pages`. */
  id: string;
  children: string;
  /** The current choice. */
  value?: string;
  /** A dot that tells of something set on the page, such as a filter. */
  indicator?: boolean;
  leading?: ReactNode;
  disabled?: boolean;
  testID?: string;
}

/** The row that opens a sub-page: by a press, and beside a pointer by resting on it. */
export function MenuSubTrigger({
  id,
  children,
  value,
  indicator = false,
  leading,
  disabled = false,
  testID,
}: MenuSubTriggerProps) {
  const { path, openSub, presentation } = useMenuContext("MenuSubTrigger");
  const depth = useMenuDepth();
  const { registerSubAnchor, hoverOpen, hoverClose, cancelHoverClose } = useMenuSurface("MenuSubTrigger");
  const anchor = useRef<HostInstance>(null);
  const isOpen = isSubPageOpen(path, { id, depth });
  // A sheet has no room beside the row, and a disabled row must not open by resting on it either.
  const hovers = presentation === "popover" && !disabled;

  // Registering the same ref again leaves the surface's map as it is, so a repeated effect causes
  // no further render.
  useEffect(() => registerSubAnchor(id, anchor), [id, registerSubAnchor]);

  // Leaving a row may have started a close, which has to be called off before the opening is asked
  // for, or it could still shut the page.
  const enter = () => {
    cancelHoverClose();
    hoverOpen({ id, depth });
  };
  // `collapsable={false}` keeps this view in the native tree, where it would otherwise be
  // flattened away and leave the ref nothing to measure. The item must not close on select,
  // because the menu has to stay for the page that it opens.
  return (
    <View
      ref={anchor}
      collapsable={false}
      onPointerEnter={hovers ? unlessFinger(enter) : undefined}
      onPointerLeave={hovers ? unlessFinger(() => hoverClose(depth)) : undefined}
    >
      <MenuItem
        active={isOpen}
        isPageOpen={isOpen}
        closeOnSelect={false}
        disabled={disabled}
        leading={leading}
        trailing={<MenuSubTrailing value={value} indicator={indicator} />}
        onSelect={() => openSub({ id, depth })}
        testID={testID}
      >
        {children}
      </MenuItem>
    </View>
  );
}

/**
 * The chevron is there in any case; an empty value leaves no text before it.
 */
function MenuSubTrailing({ value, indicator }: { value: string | undefined; indicator: boolean }) {
  return (
    <View style={styles.trailing}>
      {value && (
        <Text numberOfLines={1} style={styles.value}>
          {value}
        </Text>
      )}
      {indicator && <View testID="menu-sub-indicator" style={styles.indicator} />}
      <ThemedIcon icon={ChevronRight} size={14} color={foregroundMuted} />
    </View>
  );
}

/**
 * A long value gives way and is cut, while the dot keeps its 6 by 6.
 */
const styles = StyleSheet.create((theme) => ({
  trailing: { flexDirection: "row", alignItems: "center", gap: theme.spacing[1.5] },
  value: { flexShrink: 1, color: theme.colors.foregroundMuted, ...theme.text.body },
  indicator: { width: 6, height: 6, borderRadius: theme.borderRadius.full, backgroundColor: theme.colors.accent },
}));
