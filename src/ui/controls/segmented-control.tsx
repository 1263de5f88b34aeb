/*
 * Draws a row of buttons of which the one matching `value` is lit. The parent owns the choice: a
 * press goes from the segment to the handler made for its option, which passes on a different
 * value, and the row changes once the parent hands that value back. One size name picks the icon
 * size and the styles of container, segment and label.
 */
import type { ComponentType } from "react";
import { Pressable, Text, View, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { foreground, foregroundMuted, ThemedIcon } from "../themed-icon";
import { createControlGeometry, segmentedIconSize } from "./control-geometry";

/**
 * Every size here needs an entry in the three style sheets at the end, which are indexed by it.
 */
type SegmentedControlSize = keyof typeof segmentedIconSize;

export interface SegmentedControlOption<Value extends string = string> {
  /** Unique among the options. */
  value: Value;
  label: string;
  icon?: ComponentType<{ size: number; color: string }>;
  /**
   * The option stays visible but cannot be pressed. If it is also the current one, it is lit and
   * dimmed at once.
   */
  disabled?: boolean;
  testID?: string;
}

interface SegmentedControlProps<Value extends string> {
  options: readonly SegmentedControlOption<Value>[];
  /**
   * A value that matches no option leaves no segment selected.
   */
  value: Value;
  /** Called for another option than the current one. */
  onValueChange: (value: Value) => void;
  size?: SegmentedControlSize;
  /** Icons alone; screen readers still get the labels. */
  hideLabels?: boolean;
  style?: StyleProp<ViewStyle>;
  testID?: string;
}

/** A few options in a row, one of which is chosen. It shows the value that it is given; a press only asks for another. */
export function SegmentedControl<Value extends string>({
  options,
  value,
  onValueChange,
  size = "md",
  hideLabels = false,
  style,
  testID,
}: SegmentedControlProps<Value>) {
  return (
    <View testID={testID} style={[styles.container, containerStyles[size], style]}>
      {options.map((option) => (
        <SegmentItem
          key={option.value}
          option={option}
          size={size}
          selected={option.value === value}
          hidesLabel={hideLabels}
          onPress={() => {
            // With "preview" current, pressing "source" calls the handler with "source", and
            // pressing "preview" again does nothing.
            if (option.value !== value) onValueChange(option.value);
          }}
        />
      ))}
    </View>
  );
}

/**
 * A segment does not know the current value; it is only told whether it is selected.
 */
interface SegmentItemProps {
  option: SegmentedControlOption;
  size: SegmentedControlSize;
  selected: boolean;
  hidesLabel: boolean;
  onPress: () => void;
}

/**
 * The label is always given as `aria-label`, so a segment with an icon alone keeps its name. The
 * selected state is told as pressed on a page and as selected on a phone. Sizes other than `md`
 * get extra room for touch above and below.
 */
function SegmentItem({ option, size, selected, hidesLabel, onPress }: SegmentItemProps) {
  const { label, icon, disabled = false, testID } = option;
  return (
    <Pressable
      role="button"
      aria-label={label}
      {...(isWeb ? { "aria-pressed": selected } : { "aria-selected": selected })}
      aria-disabled={disabled}
      disabled={disabled}
      testID={testID}
      hitSlop={size === "md" ? undefined : fingerRoom}
      onPress={onPress}
      style={({ pressed }) => [
        styles.segment,
        segmentStyles[size],
        !selected && !disabled && styles.hovers,
        (selected || pressed) && styles.lit,
        disabled && styles.disabled,
      ]}
    >
      {icon && (
        <ThemedIcon icon={icon} size={segmentedIconSize[size]} color={selected ? foreground : foregroundMuted} />
      )}
      {!hidesLabel && (
        <Text numberOfLines={1} style={[labelStyles[size], selected && styles.selectedLabel]}>
          {label}
        </Text>
      )}
    </Pressable>
  );
}

/** Not sideways, where the next segment is. */
const fingerRoom = { top: 8, bottom: 8 };

/**
 * `lit` repeats its colour for the hover state on purpose. A segment being pressed but not
 * selected has both `hovers` and `lit`, and without the repeat the pointer resting on it would
 * bring back the hover colour.
 */
const styles = StyleSheet.create(({ colors, opacity, spacing }) => ({
  container: { flexDirection: "row", alignItems: "center", gap: spacing[1] },
  segment: {
    flexDirection: "row",
    flexShrink: 0,
    alignItems: "center",
    justifyContent: "center",
    gap: spacing[1],
  },
  hovers: { _web: { _hover: { backgroundColor: colors.surface2 } } },
  lit: { backgroundColor: colors.surface3, _web: { _hover: { backgroundColor: colors.surface3 } } },
  disabled: { opacity: opacity[50] },
  selectedLabel: { color: colors.foreground },
}));

/**
 * The keys of this sheet and the next two are the size names, so that `size` can look them up
 * directly.
 */
const containerStyles = StyleSheet.create((theme) => {
  const { segmentedContainerXs, segmentedContainerSm, segmentedContainerMd } = createControlGeometry(theme);
  return { xs: segmentedContainerXs, sm: segmentedContainerSm, md: segmentedContainerMd };
});

const segmentStyles = StyleSheet.create((theme) => {
  const { segmentedSegmentXs, segmentedSegmentSm, segmentedSegmentMd } = createControlGeometry(theme);
  return { xs: segmentedSegmentXs, sm: segmentedSegmentSm, md: segmentedSegmentMd };
});

/**
 * The muted colour is the resting one. `selectedLabel` stands after these in the style list and
 * replaces it.
 */
const labelStyles = StyleSheet.create((theme) => {
  const { segmentedLabelXs, segmentedLabelSm, segmentedLabelMd } = createControlGeometry(theme);
  const color = theme.colors.foregroundMuted;
  return {
    xs: { color, ...segmentedLabelXs },
    sm: { color, ...segmentedLabelSm },
    md: { color, ...segmentedLabelMd },
  };
});
