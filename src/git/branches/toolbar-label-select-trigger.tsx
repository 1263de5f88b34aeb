import { useState, type ComponentType, type Ref } from "react";
import { Pressable, Text, type HostInstance, type PressableProps } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ChevronDown } from "@/ui/icons";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

interface Props extends Omit<PressableProps, "children" | "style"> {
  ref?: Ref<HostInstance>;
  label: string;
  /** In the label's place, where that would leave too little room for the rest. */
  icon?: ComponentType<{ size: number; color: string }>;
  /** What it opens is open. */
  open?: boolean;
}

/** The current choice in a toolbar, which opens a list of others. A long one is cut. */
export function ToolbarLabelSelectTrigger({ label, icon, open = false, onHoverIn, onHoverOut, ...pressable }: Props) {
  const [hovered, setHovered] = useState(false);
  return (
    <Pressable
      role="button"
      hitSlop={8}
      {...pressable}
      aria-expanded={open}
      onHoverIn={(event) => {
        setHovered(true);
        onHoverIn?.(event);
      }}
      onHoverOut={(event) => {
        setHovered(false);
        onHoverOut?.(event);
      }}
      style={({ pressed }) => toolbarLabelTriggerStyle({ hovered, pressed, open })}
    >
      {icon ? (
        <ThemedIcon icon={icon} size={14} color={hovered || open ? foreground : foregroundMuted} />
      ) : (
        <ToolbarTriggerLabel isLit={hovered || open}>{label}</ToolbarTriggerLabel>
      )}
      <ToolbarTriggerChevron />
    </Pressable>
  );
}

/** The frame around a toolbar's label that can be pressed. */
export const toolbarLabelTriggerStyle = (state: { hovered?: boolean; pressed: boolean; open?: boolean }) => [
  styles.trigger,
  (state.hovered || state.pressed || state.open) && styles.lit,
];

export function ToolbarTriggerLabel({ isLit, children }: { isLit: boolean; children: string }) {
  return (
    <Text style={[styles.label, isLit && styles.litLabel]} numberOfLines={1}>
      {children}
    </Text>
  );
}

/** Tells that the label opens a choice. */
export function ToolbarTriggerChevron() {
  return <ThemedIcon icon={ChevronDown} size={12} color={(colors) => colors.foregroundExtraMuted} />;
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  trigger: {
    flexDirection: "row",
    alignItems: "center",
    flexShrink: 1,
    minWidth: 0,
    gap: spacing[1],
    paddingHorizontal: spacing[1.5],
    paddingVertical: spacing[1],
    borderRadius: borderRadius.md,
  },
  lit: { backgroundColor: colors.interactionHighlight },
  label: { flexShrink: 1, color: colors.foregroundMuted, ...text.caption },
  litLabel: { color: colors.foreground },
}));
