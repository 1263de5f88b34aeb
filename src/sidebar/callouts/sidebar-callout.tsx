/*
 * Draws a single callout as a card: a top row with icon, title and close button, then the
 * paragraphs, then the buttons for its actions. It holds no state, so closing and acting are left
 * to the callbacks it is given, and a part without content is not drawn.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { SidebarCalloutDescriptor } from "@/ui/callouts/sidebar-callout-store";
import { Button } from "@/ui/controls/button";
import { IconButton } from "@/ui/controls/icon-button";
import { X } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foreground, ThemedIcon } from "@/ui/themed-icon";

/**
 * Picked from the descriptor, so that a change of type there reaches the card as well.
 */
interface Props extends Pick<
  SidebarCalloutDescriptor,
  "title" | "paragraphs" | "icon" | "variant" | "actions" | "testID"
> {
  /** Without it the card cannot be closed. */
  onDismiss: (() => void) | undefined;
}

/**
 * The first two actions are shown and further ones are dropped. Paragraph texts and action labels
 * serve as React keys, so each has to be unique within its list. The test ids of the buttons are
 * derived from `testID` and stay undefined without it, unless an action brings its own.
 */
export function SidebarCallout({ title, paragraphs, icon, variant, actions = [], testID, onDismiss }: Props) {
  const { t } = useTranslation();
  // The title's element is drawn even when only an icon or the close button calls for the top row.
  // It takes up the free width and so keeps the button at the far end.
  return (
    <View role="alert" testID={testID} style={[styles.card, variant === "error" && styles.error]}>
      {(title || icon || onDismiss) && (
        <View style={styles.top}>
          {icon && <ThemedIcon icon={icon} size={ICON_SIZE.md} color={foreground} />}
          <Text numberOfLines={2} style={styles.title}>
            {title}
          </Text>
          {onDismiss && (
            <IconButton
              icon={X}
              size="small"
              label={t("sidebarCallout.dismiss")}
              hidesTooltip
              testID={testID && `${testID}-dismiss`}
              onPress={onDismiss}
            />
          )}
        </View>
      )}
      {paragraphs?.map((paragraph) => (
        <Text key={paragraph} style={styles.paragraph}>
          {paragraph}
        </Text>
      ))}
      {actions.length > 0 && (
        <View style={styles.actions}>
          {actions.slice(0, 2).map((action, index) => (
            <Button
              key={action.label}
              size="sm"
              variant={action.variant === "primary" ? "secondary" : "outline"}
              disabled={action.disabled ?? false}
              testID={action.testID ?? (testID && `${testID}-action-${index}`)}
              onPress={action.onPress}
              style={styles.action}
            >
              {action.label}
            </Button>
          ))}
        </View>
      )}
    </View>
  );
}

/**
 * `error` changes only the border colour, and it wins because it comes after `card` in the style
 * list.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  card: { gap: spacing[2], padding: spacing[3], borderTopWidth: 1, borderColor: colors.border },
  error: { borderColor: colors.destructive },
  top: { flexDirection: "row", alignItems: "flex-start", gap: spacing[2] },
  title: { flex: 1, color: colors.foreground, ...text.bodyStrong },
  paragraph: { color: colors.foregroundMuted, ...text.caption },
  actions: { flexDirection: "row", gap: spacing[2] },
  action: { flex: 1 },
}));
