/*
 * Shows one profile as a settings row, with icon and texts first and the buttons to move, edit and
 * remove it after them. ProfileRow keeps `icon` and `children` for itself and hands all other
 * props on to ProfileRowActions, reading only the kind and the id from them for its own test id.
 * The order of the list lives with the caller, which learns of a press through the callbacks.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { IconButton } from "../controls/icon-button";
import { ArrowDown, ArrowUp, Pencil, Trash2 } from "../icons";
import { useIsCompactFormFactor } from "../use-compact-form-factor";
import { settingsStyles } from "./settings-styles";

interface ActionsProps {
  kind: "agent" | "terminal";
  id: string;
  /**
   * With a single profile both this and `isLast` are true, and neither move button can be pressed.
   */
  isFirst: boolean;
  isLast: boolean;
  /**
   * The step is relative: 1 asks for one place further down, not for position 1.
   */
  onMove: (id: string, delta: -1 | 1) => void;
  onEdit: () => void;
  onRemove: () => void;
}

interface Props extends ActionsProps {
  icon: ReactNode;
  /** What it is called, and more about it. */
  children: ReactNode;
}

/** One profile in a host's list of them, and what can be done with it. */
export function ProfileRow({ icon, children, ...actions }: Props) {
  // The row's own style comes after the shared one, so its height, padding, gap and direction win
  // where both set them.
  return (
    <View testID={`${actions.kind}-profile-row-${actions.id}`} style={[settingsStyles.row, styles.row]}>
      <View style={styles.main}>
        {icon}
        <View style={styles.texts}>{children}</View>
      </View>
      <ProfileRowActions {...actions} />
    </View>
  );
}

function ProfileRowActions({ kind, id, isFirst, isLast, onMove, onEdit, onRemove }: ActionsProps) {
  const { t } = useTranslation();
  // Spread into each of the four buttons, so they share one size and change together when the
  // window becomes compact. `as const` keeps "small" a literal type.
  const button = { size: "small", compact: useIsCompactFormFactor() } as const;
  // For the kind "terminal" the label of the first button is looked up as
  // settings.host.terminalProfiles.moveUp, so both kinds need the same four texts.
  const texts = `settings.host.${kind}Profiles` as const;
  return (
    <View style={styles.actions}>
      <IconButton
        {...button}
        icon={ArrowUp}
        label={t(`${texts}.moveUp`)}
        testID={`${kind}-profile-move-up-${id}`}
        disabled={isFirst}
        onPress={() => onMove(id, -1)}
      />
      <IconButton
        {...button}
        icon={ArrowDown}
        label={t(`${texts}.moveDown`)}
        testID={`${kind}-profile-move-down-${id}`}
        disabled={isLast}
        onPress={() => onMove(id, 1)}
      />
      <IconButton
        {...button}
        icon={Pencil}
        label={t(`${texts}.editProfile`)}
        testID={`${kind}-profile-edit-${id}`}
        onPress={onEdit}
      />
      <IconButton
        {...button}
        icon={Trash2}
        label={t(`${texts}.remove`)}
        testID={`${kind}-profile-remove-${id}`}
        onPress={onRemove}
      />
    </View>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  // In a narrow window the buttons stand below the texts.
  row: {
    minHeight: 56,
    paddingVertical: spacing[3],
    gap: spacing[3],
    flexDirection: { xs: "column", md: "row" },
    alignItems: { xs: "stretch", md: "center" },
  },
  main: { flexGrow: { xs: 0, md: 1 }, flexShrink: 1, minWidth: 0, flexDirection: "row", gap: spacing[3] },
  texts: { flex: 1, minWidth: 0, gap: spacing[0.5] },
  actions: { flexDirection: "row", justifyContent: "flex-end", gap: spacing[1] },
}));
