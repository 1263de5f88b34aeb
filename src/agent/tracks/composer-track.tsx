import { useState, type ReactNode } from "react";
import { Pressable, Text, View, type GestureResponderEvent } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { COMPOSER_PILL_CLEARANCE, COMPOSER_PILL_HIT_SLOP } from "@/ui/composer-track/pill-clearance";
import { composerPillStyles } from "@/ui/composer-track/pill-styles";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { getStatusDotColor, STATUS_INDICATOR_FILLED_DOT_SIZE } from "@/ui/controls/status-dot-color";
import { DropdownMenu, DropdownMenuContent, DropdownMenuSeparator, DropdownMenuTrigger } from "@/ui/menu/dropdown-menu";
import { useMenuContext } from "@/ui/menu/menu-context";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { ScrollView } from "@/ui/scroll-view";
import { StatusRing } from "@/ui/status-ring/status-ring";
import { STATUS_RING_HALO_INSET } from "@/ui/status-ring/status-ring-geometry";
import { streamColumn } from "../stream/layout/stream-column";

/** Part of what a pill says while it is closed. */
export interface ComposerTrackSegment {
  /** The state of what it speaks of; null without a mark. */
  bucket: string | null;
  text: string;
}

/** Lies over the end of a conversation, right above the composer. Between its pills the conversation can be touched. */
export function ComposerTrackBar({ children }: { children: ReactNode }) {
  return (
    <View pointerEvents="box-none" style={styles.strip}>
      <View pointerEvents="box-none" style={styles.column}>
        {/* No wider than its pills, and where there is little room they scroll. */}
        <ScrollView
          horizontal
          showsHorizontalScrollIndicator={false}
          style={styles.scroller}
          contentContainerStyle={styles.row}
        >
          {children}
        </ScrollView>
      </View>
    </View>
  );
}

interface PillProps {
  segments: readonly ComposerTrackSegment[];
  panelTitle: string;
  testID: string;
  /** What the segments say, when left out. */
  accessibilityLabel?: string;
  children: ReactNode;
}

/** Says in a word or two how things stand, and opens to show them. */
export function ComposerTrackPill({ segments, panelTitle, testID, accessibilityLabel, children }: PillProps) {
  const [isOpen, setOpen] = useState(false);
  // Closes when the conversation goes out of sight, as when a choice here leads to another one: it must not cover it
  // later.
  const isInSight = useRetainedPanelActive();
  if (isOpen && !isInSight) setOpen(false);
  return (
    <DropdownMenu compactMode="sheet" open={isOpen} onOpenChange={setOpen}>
      <DropdownMenuTrigger
        testID={testID}
        hitSlop={COMPOSER_PILL_HIT_SLOP}
        accessibilityLabel={accessibilityLabel ?? segments.map(({ text }) => text).join(" ")}
        style={({ hovered, pressed, open }) => [
          composerPillStyles.body,
          (hovered || pressed || open) && composerPillStyles.bodyActive,
        ]}
      >
        {({ open }) => (
          <View style={styles.segments}>
            {segments.map(({ bucket, text }, index) => (
              <View key={`${bucket}:${text}`} style={styles.segment} testID={`${testID}-segment-${index}`}>
                <Mark bucket={bucket} />
                <Text numberOfLines={1} style={[composerPillStyles.label, open && composerPillStyles.labelActive]}>
                  {text}
                </Text>
              </View>
            ))}
          </View>
        )}
      </DropdownMenuTrigger>
      <DropdownMenuContent
        side="top"
        align="start"
        offset={12}
        minWidth={280}
        maxWidth={620}
        maxHeight={440}
        scrollable
        sheetTitle={panelTitle}
        testID={`${testID}-panel`}
      >
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

function Mark({ bucket }: { bucket: string | null }) {
  const { theme } = useUnistyles();
  if (bucket === "running") {
    return (
      <View style={styles.ring}>
        <StatusRing />
      </View>
    );
  }
  const backgroundColor = getStatusDotColor({ theme, bucket, showDoneAsInactive: true });
  return backgroundColor && <View style={[styles.dot, inlineDynamicStyle({ backgroundColor })]} />;
}

/** What can be done to all rows of a panel, above them. */
export function ComposerTrackActions({ children, divided = true }: { children: ReactNode; divided?: boolean }) {
  return (
    <>
      {children}
      {divided && <DropdownMenuSeparator />}
    </>
  );
}

interface RowProps {
  children: ReactNode | ((state: { active: boolean }) => ReactNode);
  /** Without it the row only shows something. */
  onPress?: () => void;
  /** False for what goes on in place. */
  closeOnSelect?: boolean;
  disabled?: boolean;
  accessibilityLabel?: string;
  testID?: string;
  /** Buttons of its own, which are no part of the row's press. */
  actions?: ReactNode;
  /** Otherwise they are seen only while the pointer or the keyboard's focus is there. */
  showsActions?: boolean;
}

export function ComposerTrackRow({
  children,
  onPress,
  closeOnSelect = true,
  disabled = false,
  actions,
  showsActions = true,
  ...named
}: RowProps) {
  const { selectItem } = useMenuContext("ComposerTrackRow");
  const [isHovered, setIsHovered] = useState(false);
  const draw = (content: RowProps["children"], active: boolean) =>
    typeof content === "function" ? content({ active }) : content;
  if (!onPress) {
    return (
      <View style={styles.item} {...named}>
        {draw(children, false)}
      </View>
    );
  }
  const press = (event: GestureResponderEvent) => {
    event.stopPropagation();
    selectItem(onPress, closeOnSelect);
  };
  return (
    <View
      style={[styles.item, isHovered && styles.active]}
      onPointerEnter={({ nativeEvent }) => setIsHovered(nativeEvent.pointerType !== "touch")}
      onPointerLeave={() => setIsHovered(false)}
    >
      <Pressable role="button" disabled={disabled} onPress={press} style={styles.press} {...named}>
        {({ pressed }) => draw(children, isHovered || pressed)}
      </Pressable>
      {actions && <View style={!(showsActions || isHovered) && styles.unseen}>{actions}</View>}
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing }) => ({
  strip: {
    position: "absolute",
    left: 0,
    right: 0,
    bottom: { xs: COMPOSER_PILL_CLEARANCE.compact, md: COMPOSER_PILL_CLEARANCE.wide },
    paddingHorizontal: { xs: spacing[2], md: spacing[4] },
  },
  // The track begins where the message field below it begins.
  column: streamColumn,
  // The room above and below is for the outline of what has the focus.
  scroller: {
    flexGrow: 0,
    alignSelf: "flex-start",
    maxWidth: "100%",
    marginVertical: -spacing[1],
    // To the edge, where one sees that there are more.
    _web: { maxWidth: `calc(100% + ${spacing[4]}px)` },
  },
  row: { flexDirection: "row", alignItems: "center", gap: spacing[1], paddingVertical: spacing[1] },
  segments: { flexDirection: "row", alignItems: "center", flexShrink: 1, gap: spacing[4] },
  segment: { flexDirection: "row", alignItems: "center", flexShrink: 1, gap: spacing[2] },
  ring: { margin: -STATUS_RING_HALO_INSET },
  dot: {
    width: STATUS_INDICATOR_FILLED_DOT_SIZE,
    height: STATUS_INDICATOR_FILLED_DOT_SIZE,
    borderRadius: borderRadius.full,
  },
  item: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    minHeight: { xs: 44, md: 32 },
    // In a sheet, below its title.
    paddingHorizontal: { xs: spacing[3], md: spacing[2] },
    borderRadius: borderRadius.md,
  },
  active: { backgroundColor: colors.surface2 },
  // On a screen that also knows fingers, none of them must hit what it can't see.
  unseen: { opacity: 0, pointerEvents: "none", _web: { "_focus-within": { opacity: 1, pointerEvents: "auto" } } },
  press: { flex: 1, flexDirection: "row", alignItems: "center", gap: spacing[2], minWidth: 0, height: "100%" },
}));
