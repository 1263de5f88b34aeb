/*
 * Draws a pressable tile with an icon, a title and a description. The tile keeps no state: the
 * caller gives the texts and the action, and the accent flag changes nothing but the icon's color.
 * Its shape follows the screen's width through the styles alone.
 */
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { foregroundMuted, ThemedIcon, type IconColor, type ThemedIconProps } from "@/ui/themed-icon";

interface Props {
  icon: ThemedIconProps["icon"];
  title: string;
  description: string;
  /** The one to begin with. */
  accent?: boolean;
  onPress: () => void;
}

/**
 * A function of the theme's colors, as ThemedIcon expects, so the icon follows a change of theme.
 */
const accentColor: IconColor = ({ accent }) => accent;

/** One of the ways to get going. */
export function HomeTile({ icon, title, description, accent = false, onPress }: Props) {
  return (
    <Pressable role="button" onPress={onPress} style={({ pressed }) => [styles.tile, pressed && styles.pressed]}>
      <View>
        <ThemedIcon icon={icon} size={20} color={accent ? accentColor : foregroundMuted} />
      </View>
      <View style={styles.texts}>
        <Text style={styles.title}>{title}</Text>
        <Text style={styles.description}>{description}</Text>
      </View>
    </Pressable>
  );
}

/**
 * On narrow screens a tile is a row of full width, at least 72 high, with the icon beside the
 * texts. From md on it is a column 220 wide and at least 132 high, with the icon at the top and
 * the texts at the bottom. The screen's CONTENT_WIDTH counts on that 220.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing, text }) => ({
  tile: {
    flexDirection: { xs: "row", md: "column" },
    alignItems: { xs: "center", md: "flex-start" },
    justifyContent: { xs: "flex-start", md: "space-between" },
    gap: spacing[4],
    width: { xs: "100%", md: 220 },
    minHeight: { xs: 72, md: 132 },
    padding: spacing[4],
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    borderRadius: borderRadius.xl,
    backgroundColor: colors.surface1,
    _web: { _hover: { backgroundColor: colors.surface2, borderColor: colors.borderAccent } },
  },
  pressed: { opacity: 0.85 },
  texts: { flexShrink: 1, gap: spacing[0.5] },
  title: { color: colors.foreground, ...text.bodyStrong },
  description: { color: colors.foregroundMuted, ...text.caption },
}));
