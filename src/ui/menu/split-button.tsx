/*
 * Builds a split control for headers: a frame holding a main button and a menu trigger that look
 * like one piece. The frame just lays out its children, and the two parts share no state; the face
 * reports presses to its caller, while the menu part keeps its open state in the dropdown it
 * renders. They match through common styles, which fix the height, the highlight and the corners.
 */
import type { ComponentType, ReactNode, Ref } from "react";
import { Pressable, View, type HostInstance, type PressableProps, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { LoadingSpinner } from "../controls/activity-indicator";
import { buttonControlHeight, HEADER_CONTROL_HEIGHT } from "../controls/control-geometry";
import { ChevronDown } from "../icons";
import { foreground, foregroundMuted, ThemedIcon } from "../themed-icon";
import { DropdownMenu, DropdownMenuTrigger } from "./dropdown-menu";

/** For a header: a button for what one usually wants, and beside it a menu with the rest. */
export function SplitButton({ children }: { children: ReactNode }) {
  return <View style={styles.frame}>{children}</View>;
}

/**
 * `children` and `style` are replaced here, since the face wraps its content in a view of its own
 * and the style goes to that view, not to the pressable.
 */
interface FaceProps extends Omit<PressableProps, "children" | "style"> {
  ref?: Ref<HostInstance>;
  label: string;
  /** What it does is under way. */
  isBusy?: boolean;
  /** Of what stands in it. */
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Does the one thing. */
export function SplitButtonFace({ label, isBusy = false, disabled = false, style, children, ...pressable }: FaceProps) {
  // The caller's props are spread first, so the role, the label and the styling set here can't be
  // overridden. Being busy does not block presses by itself; for that the caller passes
  // `disabled`.
  return (
    <Pressable
      {...pressable}
      role="button"
      aria-label={label}
      aria-busy={isBusy}
      disabled={disabled}
      hitSlop={touchSlop}
      style={({ pressed }) => [styles.part, pressed && styles.lit, disabled && styles.disabled]}
    >
      {/* It keeps its width meanwhile, or whatever stands beside it would move under the finger. */}
      <View style={[styles.content, style, isBusy && styles.hidden]}>{children}</View>
      {isBusy && <LoadingSpinner style={styles.spinner} />}
    </Pressable>
  );
}

/**
 * The label is what assistive technology reads for the trigger, which shows nothing but icons.
 */
interface MenuProps {
  label: string;
  testID: string;
  /** For a menu that stands alone, without a face beside it. */
  icon?: ComponentType<{ size: number; color: string }>;
  /** The menu's surface. */
  children: ReactNode;
}

/**
 * The caller's surface is rendered beside the trigger inside the dropdown, from which it gets the
 * menu's state. In compact windows it becomes a sheet.
 */
export function SplitButtonMenu({ label, testID, icon, children }: MenuProps) {
  return (
    <DropdownMenu compactMode="sheet">
      <DropdownMenuTrigger
        testID={testID}
        accessibilityLabel={label}
        hitSlop={touchSlop}
        style={({ pressed, open }) => [
          styles.part,
          icon ? styles.menuAlone : styles.caret,
          (pressed || open) && styles.lit,
        ]}
      >
        {({ hovered, open }) => {
          // The trigger stays bright while its menu is open, even after the pointer has left it.
          // With an icon of its own the chevron shrinks from 16 to 12, so that it reads as a mere
          // hint.
          const color = hovered || open ? foreground : foregroundMuted;
          return (
            <>
              {icon && <ThemedIcon icon={icon} size={16} color={color} />}
              <ThemedIcon icon={ChevronDown} size={icon ? 12 : 16} color={color} />
            </>
          );
        }}
      </DropdownMenuTrigger>
      {children}
    </DropdownMenu>
  );
}

/** Small buttons that fingers can hit. */
const touchSlop = { top: 9, bottom: 9 };

/**
 * A part is at least as wide as the frame is high, so a lone icon gets a square. Its radius is the
 * frame's less the border, to follow the inner edge: 6 with a border of 1 would give 5. `hidden`
 * uses opacity because the content must go on taking its space, and the spinner is absolute so
 * that it adds none.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, opacity, spacing }) => {
  const height = { xs: buttonControlHeight.xs, md: HEADER_CONTROL_HEIGHT };
  return {
    frame: {
      flexDirection: "row",
      flexShrink: 0,
      height,
      borderWidth: borderWidth[1],
      borderColor: colors.borderAccent,
      borderRadius: borderRadius.md,
    },
    part: {
      flexDirection: "row",
      alignItems: "center",
      justifyContent: "center",
      minWidth: height,
      borderRadius: borderRadius.md - borderWidth[1],
      _web: { outlineOffset: -2, _hover: { backgroundColor: colors.interactionHighlight } },
    },
    content: { flexDirection: "row", alignItems: "center" },
    hidden: { opacity: 0 },
    caret: { borderLeftWidth: borderWidth[1], borderLeftColor: colors.borderAccent },
    menuAlone: { width: { xs: 48, md: 42 }, gap: spacing[1] },
    lit: { backgroundColor: colors.interactionHighlight },
    disabled: { opacity: opacity[50] },
    spinner: { position: "absolute", transform: [{ scale: 0.8 }] },
  };
});
