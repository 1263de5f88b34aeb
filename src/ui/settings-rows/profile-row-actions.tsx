/*
 * Four icon buttons act on one profile: move up, move down, edit, remove. They change nothing
 * themselves; each press calls back to the owner of the list, which has to reorder it and pass new
 * `isFirst` and `isLast` values.
 */
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { IconButton } from "../controls/icon-button";
import { ArrowDown, ArrowUp, Pencil, Trash2 } from "../icons";
import { useIsCompactFormFactor } from "../use-compact-form-factor";

interface Props {
  kind: "agent" | "terminal";
  id: string;
  isFirst: boolean;
  isLast: boolean;
  /**
   * Gets the id, so one handler can serve all rows; -1 is towards the start of the list. `onEdit`
   * and `onRemove` get nothing and must already know their profile.
   */
  onMove: (id: string, delta: -1 | 1) => void;
  onEdit: () => void;
  onRemove: () => void;
}

/** What can be done with one profile in a host's list of them. */
export function ProfileRowActions({ kind, id, isFirst, isLast, onMove, onEdit, onRemove }: Props) {
  const { t } = useTranslation();
  const button = { size: "small", compact: useIsCompactFormFactor() } as const;
  // The kind selects the group of texts: "agent" reads from settings.host.agentProfiles. `as
  // const` keeps the exact key as the type instead of a plain string.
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
  actions: { flexDirection: "row", justifyContent: "flex-end", gap: spacing[1] },
}));
