import { Text, View, type StyleProp, type TextStyle, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { hexColorWithAlpha } from "../theme/color-alpha";
import { formatShortcut, normalizeDisplayChord, type ShortcutDisplayChord, type ShortcutKeys } from "./format-shortcut";
import { getShortcutOs } from "./shortcut-os";
import { useKeyboardShortcutsAvailable } from "./use-keyboard-shortcuts-available";

interface ShortcutProps {
  chord?: ShortcutDisplayChord | null;
  /** For a shortcut of one step; counts only without a `chord`. */
  keys?: ShortcutKeys;
  style?: StyleProp<ViewStyle>;
  textStyle?: StyleProp<TextStyle>;
}

/** The keys of a shortcut. Draws nothing where there is none, or no keyboard. */
export function Shortcut({ chord, keys, style, textStyle }: ShortcutProps) {
  const isAvailable = useKeyboardShortcutsAvailable();
  const steps = normalizeDisplayChord(chord, keys);
  if (!isAvailable || !steps) return null;
  const os = getShortcutOs();
  const texts = steps.map((step) => formatShortcut(step, os));
  if (texts.length === 1) return <Keycap text={texts[0]!} style={style} textStyle={textStyle} />;
  return (
    <View style={[styles.steps, style]}>
      {texts.map((text, index) => (
        <Keycap key={index} text={text} textStyle={textStyle} />
      ))}
    </View>
  );
}

function Keycap({ text, style, textStyle }: Pick<ShortcutProps, "style" | "textStyle"> & { text: string }) {
  return (
    <View style={[styles.keycap, style]}>
      <Text style={[styles.text, textStyle]}>{text}</Text>
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing, text }) => ({
  steps: { flexDirection: "row", flexWrap: "wrap", gap: spacing[1] },
  keycap: {
    paddingHorizontal: spacing[1.5],
    borderRadius: borderRadius.base,
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    // The page's own colour: on whatever lies above the page, the letters can be read all the better.
    backgroundColor: hexColorWithAlpha(colors.surface0, 0.5),
  },
  text: { ...text.caption, color: colors.foregroundMuted },
}));
