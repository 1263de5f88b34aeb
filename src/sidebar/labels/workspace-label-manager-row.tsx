/*
 * Draws one label of the manager's list with its colour, its name and a pencil button that hands
 * the whole definition to `onEdit`. Screen size and kind of pointer decide whether the button is
 * in view all the time or comes up on demand.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHasFinePointer } from "@/device/has-fine-pointer";
import type { WorkspaceLabelDefinition } from "@/protocol/workspace-records";
import { IconButton } from "@/ui/controls/icon-button";
import { Pencil } from "@/ui/icons";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { WorkspaceLabelDot } from "@/ui/workspace-labels/workspace-label-dot";

interface Props {
  label: WorkspaceLabelDefinition;
  disabled: boolean;
  onEdit: (label: WorkspaceLabelDefinition) => void;
}

export function WorkspaceLabelManagerRow({ label, disabled, onEdit }: Props) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  const canHover = useHasFinePointer();
  // Both conditions must hold before the pencil hides. A wide tablet without a mouse keeps it in
  // view, as nobody could find it there by hovering.
  const isQuiet = !isCompact && canHover;
  return (
    <View testID={`workspace-label-manager-label-${label.name}`} style={styles.row}>
      <WorkspaceLabelDot color={label.color} />
      <Text numberOfLines={1} style={styles.name}>
        {label.name}
      </Text>
      <View style={isQuiet && styles.quiet}>
        <IconButton
          icon={Pencil}
          size="small"
          compact={isCompact}
          label={t("workspaceLabels.manage.editLabel", { name: label.name })}
          hidesTooltip
          disabled={disabled}
          testID={`workspace-label-manager-edit-${label.name}`}
          onPress={() => onEdit(label)}
        />
      </View>
    </View>
  );
}

/**
 * The hidden button is transparent rather than removed, so the keyboard can still reach it and
 * thereby reveal it; `pointerEvents` keeps it from taking clicks unseen. Rows are at least 44 high
 * on the smallest screens and 32 from `md` up.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  row: { flexDirection: "row", alignItems: "center", gap: spacing[2], minHeight: { xs: 44, md: 32 } },
  name: { flex: 1, color: colors.foreground, ...text.body },
  // Seen while the pointer is on the row, or the keyboard on the button.
  quiet: {
    _web: {
      opacity: 0,
      pointerEvents: "none",
      "_is(:hover > *, :has(:focus-visible))": { opacity: 1, pointerEvents: "auto" },
    },
  },
}));
