/*
 * Draws a pressable with an optional icon or spinner, a label and trailing content. Disabled,
 * loading and hover are reduced to two flags, which steer the styles, the accessibility state and
 * the colour of the icon. Icons and spinners take their colour as a prop, while the label takes it
 * from a style sheet, so the two tables of label colours state the same choice twice and have to
 * change together.
 */
import { isValidElement, useState, type ExoticComponent, type ReactElement, type ReactNode, type Ref } from "react";
import {
  Pressable,
  Text,
  View,
  type HostInstance,
  type PressableProps,
  type StyleProp,
  type TextStyle,
  type ViewStyle,
} from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { LoadingSpinner } from "./activity-indicator";
import { ariaState } from "./aria-state";
import { buttonIconSize, createControlGeometry, type ControlSize } from "./control-geometry";

export type ButtonVariant = "default" | "secondary" | "outline" | "ghost" | "destructive";

/** An element as it stands, a function of the colour, or an icon that is given colour and size. */
export type ButtonIcon =
  | ReactElement
  | ((color: string) => ReactElement)
  | ExoticComponent<{ color?: string; size?: number }>;

/**
 * `style` cannot be a function as it can on Pressable: the button needs that function itself to
 * learn whether it is pressed.
 */
interface ButtonProps extends Omit<PressableProps, "children" | "style"> {
  ref?: Ref<HostInstance>;
  /**
   * Stands inside a Text unless it is null or undefined, so a 0 is still shown. `trailing` is
   * placed beside it without a Text around it.
   */
  children?: ReactNode;
  variant?: ButtonVariant;
  size?: ControlSize;
  leftIcon?: ButtonIcon;
  trailing?: ReactNode;
  style?: StyleProp<ViewStyle>;
  textStyle?: StyleProp<TextStyle>;
  disabled?: boolean;
  /** Shows a spinner in the icon's place; the button cannot be pressed meanwhile. */
  loading?: boolean;
}

export function Button({
  children,
  variant = "secondary",
  size = "md",
  leftIcon,
  trailing,
  style,
  textStyle,
  disabled = false,
  loading = false,
  accessibilityRole = "button",
  accessibilityState,
  ...pressable
}: ButtonProps) {
  const [hovered, setHovered] = useState(false);
  // A loading button is disabled in every respect; only the busy state tells the two apart for
  // assistive technology.
  const isDisabled = disabled || loading;
  // Only ghost buttons light up. The lit style comes after `textStyle`, so while hovered it also
  // wins over a colour from the caller.
  const isLit = variant === "ghost" && hovered;
  // The caller's props are spread first, so the state, role and hover handlers below them win. In
  // the styles it is the other way round: the caller's comes last and overrides size and variant.
  return (
    <Pressable
      {...pressable}
      {...ariaState({ ...accessibilityState, disabled: isDisabled, busy: loading })}
      accessibilityRole={accessibilityRole}
      disabled={isDisabled}
      onHoverIn={() => setHovered(true)}
      onHoverOut={() => setHovered(false)}
      style={({ pressed }) => [
        styles.base,
        styles[size],
        styles[variant],
        pressed && styles.pressed,
        isDisabled && styles.disabled,
        style,
      ]}
    >
      {(loading || leftIcon) && (
        <IconSlot icon={leftIcon} loading={loading} variant={variant} lit={isLit} size={buttonIconSize[size]} />
      )}
      {children != null && (
        <Text
          style={[
            styles.label,
            size === "xs" && styles.labelXs,
            labelStyles[variant],
            textStyle,
            isLit && labelStyles.lit,
          ]}
        >
          {children}
        </Text>
      )}
      {trailing}
    </Pressable>
  );
}

interface IconSlotProps {
  icon: ButtonIcon | undefined;
  loading: boolean;
  variant: ButtonVariant;
  lit: boolean;
  size: number;
}

/**
 * The prop is renamed with a capital letter because JSX takes a lower-case name for a built-in
 * element.
 */
function IconSlot({ icon: Icon, loading, variant, lit, size }: IconSlotProps) {
  const { colors } = useUnistyles().theme;
  const color = colors[lit ? "foreground" : labelColors[variant]];
  // The spinner is larger than most icons: it may stand over the slot's edges, so that the label does not move.
  if (loading)
    return (
      <View style={[styles.spinnerSlot, !Icon && styles.spinnerAlone, { width: size, height: size }]}>
        <LoadingSpinner size="small" color={color} />
      </View>
    );
  // Asked only after `loading`, since a button without an icon still shows its spinner.
  if (!Icon) return null;
  // Elements have to be sorted out first: they carry `$$typeof` as well and would pass for
  // components below.
  if (isValidElement(Icon)) return <View>{Icon}</View>;
  // What memo or forwardRef return is an object with `$$typeof` and is rendered. A plain function
  // has none and is called with the colour, so an ordinary function component would get a string
  // in place of its props.
  return <View>{"$$typeof" in Icon ? <Icon color={color} size={size} /> : Icon(color)}</View>;
}

/**
 * Names of theme colours, not values; `as const` keeps them literal, so that they can index the
 * theme's colours.
 */
const labelColors = {
  default: "accentForeground",
  secondary: "foreground",
  outline: "foreground",
  ghost: "foregroundMuted",
  destructive: "destructiveForeground",
} as const;

const styles = StyleSheet.create((theme) => {
  // The button looks styles up by size and by variant, so these keys have to match both types.
  // Every variant keeps the base's border, transparent for ghost, and so the same outer measures.
  const { buttonXs, buttonSm, buttonMd, buttonLg, buttonText } = createControlGeometry(theme);
  return {
    base: {
      flexDirection: "row",
      alignItems: "center",
      justifyContent: "center",
      gap: theme.spacing[2],
      borderWidth: theme.borderWidth[1],
      borderColor: "transparent",
    },
    xs: buttonXs,
    sm: buttonSm,
    md: buttonMd,
    lg: buttonLg,
    default: { backgroundColor: theme.colors.accent, borderColor: theme.colors.accent },
    secondary: { backgroundColor: theme.colors.surface3, borderColor: theme.colors.surface3 },
    outline: { backgroundColor: "transparent", borderColor: theme.colors.borderAccent },
    ghost: { backgroundColor: "transparent" },
    destructive: { backgroundColor: theme.colors.destructive, borderColor: theme.colors.destructive },
    pressed: { opacity: 0.85 },
    disabled: { opacity: theme.opacity[50] },
    spinnerSlot: { alignItems: "center", justifyContent: "center" },
    // Takes half of its room from the padding, since a label that just fitted would break into two lines.
    spinnerAlone: { marginLeft: -theme.spacing[2] },
    label: { color: theme.colors.foreground, textAlign: "center", ...buttonText },
    labelXs: { ...theme.text.caption },
  };
});

/**
 * A sheet of its own, since the variants' names already stand for the boxes in `styles`.
 */
const labelStyles = StyleSheet.create(({ colors }) => ({
  default: { color: colors.accentForeground },
  secondary: { color: colors.foreground },
  outline: { color: colors.foreground },
  ghost: { color: colors.foregroundMuted },
  destructive: { color: colors.destructiveForeground },
  lit: { color: colors.foreground },
}));
