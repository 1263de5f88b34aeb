/*
 * Holds the measures from which controls are built, so that different controls of one size can
 * line up. The constants are the same in every theme; the geometry function combines them with a
 * theme's spacing, radii, text and colours into pieces for style sheets. The last two functions
 * rank a control's interaction flags into one phase and choose the matching styles from those
 * pieces.
 */
import type { StyleProp, ViewStyle } from "react-native";
import { ICON_SIZE } from "../theme/scales";
import type { Theme } from "../theme/themes";

export type ControlSize = "xs" | "sm" | "md" | "lg";

export const HEADER_CONTROL_HEIGHT = 26;
/**
 * These serve as minimum heights, so a button grows with a larger font instead of cutting off its
 * label.
 */
export const CONTROL_HEIGHTS = { tight: 28, compact: 32, field: 44 };

/**
 * Medium and large are equally high and differ in their horizontal padding, spacing[4] against
 * spacing[6].
 */
export const buttonControlHeight: Record<ControlSize, number> = {
  xs: CONTROL_HEIGHTS.tight,
  sm: CONTROL_HEIGHTS.compact,
  md: CONTROL_HEIGHTS.field,
  lg: CONTROL_HEIGHTS.field,
};
export const buttonIconSize: Record<ControlSize, number> = ICON_SIZE;
/**
 * There is no "lg" here, just as the segmented styles below end at medium.
 */
export const segmentedIconSize = { xs: ICON_SIZE.xs, sm: ICON_SIZE.sm, md: ICON_SIZE.md };

/**
 * The numbers depend on each other: 34 - 16 - 14 = 4 leaves 2 at each end of the track, the same
 * as (20 - 16) / 2 = 2 above and below the thumb.
 */
export const switchGeometry = { trackWidth: 34, trackHeight: 20, thumbSize: 16, thumbTravel: 14 };

function box(minHeight: number, paddingHorizontal: number, borderRadius: number) {
  return { minHeight, paddingHorizontal, borderRadius };
}

/** The measures that all controls share. They follow the user's font size, so call this in a style function. */
export function createControlGeometry(theme: Theme) {
  const { spacing, borderRadius, borderWidth, text, colors, opacity } = theme;

  /** With its padding one line of text fills the field exactly, and so stands in its middle. */
  const fieldControl = (minHeight: number, paddingHorizontal: number, radius: number) => ({
    ...box(minHeight, paddingHorizontal, radius),
    paddingVertical: (minHeight - text.body.lineHeight - 2 * borderWidth[1]) / 2,
  });

  // Slot and indent share the icon's width and `iconGap`; changing one alone would shift the lower
  // text away from the heading.
  const alert = (
    size: ControlSize,
    paddingVertical: number,
    paddingHorizontal: number,
    radius: number,
    iconGap: number,
    textGap: number,
  ) => ({
    container: { paddingVertical, paddingHorizontal, borderRadius: radius, gap: textGap },
    lead: { gap: iconGap },
    iconSlot: { width: buttonIconSize[size] },
    indent: { marginLeft: buttonIconSize[size] + iconGap },
    text: size === "xs" ? text.caption : text.body,
  });

  const fieldControlSm = fieldControl(CONTROL_HEIGHTS.compact, spacing[3], borderRadius.md);
  const fieldControlMd = fieldControl(CONTROL_HEIGHTS.field, spacing[4], borderRadius.lg);
  // The fields' padding is reckoned from the line height of this same style. A field with another
  // text style would need its padding reckoned from that one.
  const fieldText = text.body;
  const formTextInputMd = { ...fieldControlMd, ...fieldText };

  // The rest style already has a border, only transparent, so hover and focus change a colour and
  // move nothing. Segments are lower than their containers, which have no padding: 28 - 4 = 24, 32
  // - 4 = 28 and 44 - 6 = 38.
  return {
    buttonXs: box(buttonControlHeight.xs, spacing[3], borderRadius.xl),
    buttonSm: box(buttonControlHeight.sm, spacing[3], borderRadius.xl),
    buttonMd: box(buttonControlHeight.md, spacing[4], borderRadius["2xl"]),
    buttonLg: box(buttonControlHeight.lg, spacing[6], borderRadius["2xl"]),
    buttonText: text.body,
    buttonTextXs: text.caption,

    alert: {
      xs: alert("xs", spacing[2], spacing[3], borderRadius.xl, spacing[2], spacing[0]),
      sm: alert("sm", spacing[3], spacing[4], borderRadius["2xl"], spacing[3], spacing[0.5]),
      md: alert("md", spacing[4], spacing[6], borderRadius["2xl"], spacing[3], spacing[0.5]),
      lg: alert("lg", spacing[6], spacing[8], borderRadius["2xl"], spacing[4], spacing[1]),
    },

    fieldControlSm,
    fieldControlMd,
    fieldTextSm: fieldText,
    fieldTextMd: fieldText,
    formTextInputSm: { ...fieldControlSm, ...fieldText },
    formTextInputMd,
    formTextInput: formTextInputMd,

    controlRest: {
      borderWidth: borderWidth[1],
      borderColor: "transparent",
      outlineWidth: 0,
      outlineColor: "transparent",
    },
    controlHover: { borderColor: colors.borderAccent },
    // A ring would be the heaviest thing on a screen whose one field has the focus all the time.
    controlActive: { borderColor: colors.focusRing },
    controlFocusRingColor: { outlineColor: colors.focusRing },
    controlDisabled: { opacity: opacity[50] },

    switchControl: { minHeight: CONTROL_HEIGHTS.compact, justifyContent: "center" },

    segmentedContainerXs: { minHeight: CONTROL_HEIGHTS.tight, padding: 0 },
    segmentedContainerSm: { minHeight: CONTROL_HEIGHTS.compact, padding: 0 },
    segmentedContainerMd: { minHeight: CONTROL_HEIGHTS.field, padding: 0 },
    segmentedSegmentXs: box(CONTROL_HEIGHTS.tight - 4, spacing[2], borderRadius.xl),
    segmentedSegmentSm: box(CONTROL_HEIGHTS.compact - 4, spacing[2], borderRadius.xl),
    segmentedSegmentMd: box(CONTROL_HEIGHTS.field - 6, spacing[3], borderRadius["2xl"]),
    segmentedLabelXs: text.caption,
    segmentedLabelSm: text.body,
    segmentedLabelMd: text.body,
  } as const;
}

/**
 * Several flags may be set at once, and a missing one counts as false.
 */
export interface ControlInteractionState {
  disabled?: boolean;
  active?: boolean;
  focused?: boolean;
  open?: boolean;
  pressed?: boolean;
  hovered?: boolean;
}

export function getControlInteractionPhase(state: ControlInteractionState): "rest" | "hover" | "active" {
  // Asked first, so that a disabled control does not react even while it is hovered or focused.
  if (state.disabled) return "rest";
  // Any one of these outranks hover: a control that is open under the pointer is "active".
  if (state.active || state.focused || state.open || state.pressed) return "active";
  return state.hovered ? "hover" : "rest";
}

interface ControlInteractionStyles {
  controlRest: StyleProp<ViewStyle>;
  controlHover: StyleProp<ViewStyle>;
  controlActive: StyleProp<ViewStyle>;
  controlDisabled?: StyleProp<ViewStyle>;
}

/**
 * The rest style goes first because the others only override parts of it, such as the border's
 * colour. Styles that do not apply stay in the list as false or undefined, which React Native
 * skips. A control that is disabled and hovered gets the rest style and, if there is one, the
 * disabled style.
 */
export function resolveControlInteractionStyles(styles: ControlInteractionStyles, state: ControlInteractionState) {
  const phase = getControlInteractionPhase(state);
  return [
    styles.controlRest,
    phase === "hover" && styles.controlHover,
    phase === "active" && styles.controlActive,
    state.disabled && styles.controlDisabled,
  ];
}
