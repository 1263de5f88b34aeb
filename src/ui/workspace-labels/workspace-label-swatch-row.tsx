/*
 * Draws one round swatch for each known label colour, as a group of radio buttons. The row holds
 * no choice of its own: `value` says which swatch is checked, and a press or the space key reports
 * a colour through `onChange`. Arrow keys are handled on the row, since they move between
 * swatches.
 */
import { useTranslation } from "react-i18next";
import { Pressable, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { WORKSPACE_LABEL_COLORS, type WorkspaceLabelColor } from "@/protocol/workspace-labels";
import { moveFocusWithArrows } from "../controls/arrow-focus";
import { pressWithSpace } from "../controls/press-with-space";
import { identityForeground } from "../theme/identity-colors";

interface Props {
  /**
   * When undefined, no swatch is checked.
   */
  value: WorkspaceLabelColor | undefined;
  onChange: (color: WorkspaceLabelColor) => void;
  /**
   * Turns off both ways to choose. The space key has its own handler, so it is taken away
   * separately from the press.
   */
  disabled?: boolean;
  testID?: string;
}

/** Lets the person choose a label's colour. */
export function WorkspaceLabelSwatchRow({ value, onChange, disabled = false, testID }: Props) {
  // Names are looked up by colour, so a colour added to `WORKSPACE_LABEL_COLORS` also needs a text
  // under `workspaceLabels.colors`.
  const { t } = useTranslation();
  const { colorScheme } = useUnistyles().theme;
  return (
    <View
      role="radiogroup"
      aria-label={t("workspaceLabels.manage.color")}
      testID={testID}
      onKeyDown={moveFocusWithArrows}
      style={styles.row}
    >
      {WORKSPACE_LABEL_COLORS.map((color) => (
        <Pressable
          key={color}
          role="radio"
          aria-label={t(`workspaceLabels.colors.${color}`)}
          aria-checked={color === value}
          aria-disabled={disabled}
          disabled={disabled}
          hitSlop={12}
          testID={`workspace-label-swatch-${color}`}
          onPress={() => onChange(color)}
          onKeyDown={disabled ? undefined : pressWithSpace(() => onChange(color))}
          style={[
            styles.swatch,
            { backgroundColor: identityForeground(color, colorScheme) },
            color === value && styles.selected,
            disabled && styles.disabled,
          ]}
        />
      ))}
    </View>
  );
}

/**
 * A swatch is 20 wide and its `hitSlop` reaches 12 further on each side, so two neighbours' areas
 * meet at a gap of 24. Keep this in mind when changing either.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, opacity, spacing }) => ({
  // Each swatch has room for a finger, which may not reach into the next one's.
  row: { flexDirection: "row", flexWrap: "wrap", gap: { xs: spacing[6], md: spacing[3] } },
  swatch: { width: 20, height: 20, borderRadius: borderRadius.full },
  selected: { borderWidth: borderWidth[2], borderColor: colors.foreground },
  disabled: { opacity: opacity[50] },
}));
