/*
 * Draws a bordered box with an optional icon, heading, explanation and row of actions. The variant
 * picks the icon and the accent colour, the size picks measures from the shared control geometry,
 * and both are resolved against the current theme in each render. The style sheet at the end holds
 * what is the same for all variants and sizes.
 */
import type { ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { CircleCheck, CircleX, Info, TriangleAlert } from "../icons";
import { hexColorWithAlpha } from "../theme/color-alpha";
import type { Theme } from "../theme/themes";
import { buttonIconSize, createControlGeometry, type ControlSize } from "./control-geometry";
import { inlineDynamicStyle } from "./inline-dynamic-style";

export type AlertVariant = "default" | "info" | "success" | "warning" | "error";

interface AlertProps {
  title?: string;
  description?: ReactNode;
  variant?: AlertVariant;
  size?: ControlSize;
  /** Actions, in a row at the bottom. */
  children?: ReactNode;
  testID?: string;
}

/**
 * The default variant has no icon; the slot for it and the indent of the lower part then fall away
 * too.
 */
const icons = { default: undefined, info: Info, success: CircleCheck, warning: TriangleAlert, error: CircleX };

export function Alert({ title, description, variant = "default", size = "md", children, testID }: AlertProps) {
  const { theme } = useUnistyles();
  const accent = resolveAccentColor(variant, theme);
  const Icon = icons[variant];
  const sized = resolveSizeStyles(size, theme);
  const borderColor =
    accent && variant !== "success" ? hexColorWithAlpha(accent, theme.opacity[50]) : theme.colors.border;

  // A string gets the text styles here. Other nodes bring their own and only get a slot that may
  // shrink. An empty string counts as no description.
  const explanation = description ? (
    typeof description === "string" ? (
      <Text style={[styles.description, sized.text]}>{description}</Text>
    ) : (
      <View style={styles.slot}>{description}</View>
    )
  ) : null;
  // Without a title the explanation moves up beside the icon. The accent comes last in the title's
  // styles, so that it wins over the foreground colour.
  const heading = title ? (
    <Text style={[styles.title, sized.text, accent && inlineDynamicStyle({ color: accent })]}>{title}</Text>
  ) : (
    explanation
  );
  // Empty when the explanation already serves as the heading, or it would be drawn twice.
  const below = title ? explanation : null;
  // The indent equals the icon's width and the gap after it, so the lower part starts where the
  // heading does.
  return (
    <View
      accessibilityRole="alert"
      testID={testID}
      style={[styles.container, sized.container, inlineDynamicStyle({ borderColor })]}
    >
      <View style={[styles.lead, sized.lead]}>
        {Icon && (
          <View style={[styles.iconSlot, sized.iconSlot]}>
            <Icon size={buttonIconSize[size]} color={accent} />
          </View>
        )}
        {heading && <View style={styles.text}>{heading}</View>}
      </View>
      {(below || children) && (
        <View style={Icon && sized.indent}>
          {below}
          {children && <View style={styles.actions}>{children}</View>}
        </View>
      )}
    </View>
  );
}

export function resolveSizeStyles(size: ControlSize, theme: Theme) {
  return createControlGeometry(theme).alert[size];
}

/** The colour of icon, title and border. On a light page it is a darker one, since the title must be read. */
export function resolveAccentColor(variant: AlertVariant, { colors, colorScheme }: Theme): string | undefined {
  const { blue, amber } = colors.palette;
  switch (variant) {
    case "info":
      return colorScheme === "light" ? blue[600] : blue[300];
    case "success":
      return colors.statusSuccess;
    case "warning":
      return colorScheme === "light" ? amber[700] : amber[500];
    case "error":
      return colors.statusDanger;
    // Undefined tells the alert to keep the neutral title and border.
    default:
      return undefined;
  }
}

/**
 * Padding, radius and the gaps around the icon are not here, since they depend on the size.
 */
const styles = StyleSheet.create((theme) => ({
  container: { borderWidth: theme.borderWidth[1], backgroundColor: "transparent" },
  lead: { flexDirection: "row", alignItems: "center" },
  iconSlot: { alignItems: "center" },
  text: { flex: 1, minWidth: 0 },
  title: { color: theme.colors.foreground, fontWeight: theme.fontWeight.medium },
  description: { color: theme.colors.foregroundMuted, fontWeight: theme.fontWeight.normal },
  slot: { flexShrink: 1, minWidth: 0, gap: theme.spacing[2] },
  actions: { flexDirection: "row", flexWrap: "wrap", gap: theme.spacing[2], paddingTop: theme.spacing[2] },
}));
