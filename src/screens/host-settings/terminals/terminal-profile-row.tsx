import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { TerminalProfile } from "@/protocol/terminal-records";
import { IconButton } from "@/ui/controls/icon-button";
import { ArrowDown, ArrowUp, Pencil, Trash2 } from "@/ui/icons";
import { settingsStyles } from "@/ui/settings-rows/settings-styles";
import { ICON_SIZE } from "@/ui/theme/scales";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { TerminalProfileIcon } from "@/workspace/terminal-profiles/terminal-profile-icon";
import { formatResolvedCommand, getTerminalProfileIcon } from "@/workspace/terminal-profiles/terminal-profiles";

interface Props {
  profile: TerminalProfile;
  isFirst: boolean;
  isLast: boolean;
  onEdit: (profile: TerminalProfile) => void;
  onRemove: (profile: TerminalProfile) => void;
  onMove: (id: string, delta: -1 | 1) => void;
}

export function TerminalProfileRow({ profile, isFirst, isLast, onEdit, onRemove, onMove }: Props) {
  const { t } = useTranslation();
  const { id, name, command, args = [] } = profile;
  const button = { size: "small", compact: useIsCompactFormFactor() } as const;
  return (
    <View testID={`terminal-profile-row-${id}`} style={[settingsStyles.row, styles.row]}>
      <View style={styles.main}>
        <TerminalProfileIcon iconKey={getTerminalProfileIcon(profile)} size={ICON_SIZE.md} />
        <View style={styles.texts}>
          <Text numberOfLines={1} style={settingsStyles.rowTitle}>
            {name}
          </Text>
          <Text numberOfLines={1} style={styles.command}>
            {formatResolvedCommand({ command, args })}
          </Text>
        </View>
      </View>
      <View style={styles.actions}>
        <IconButton
          {...button}
          icon={ArrowUp}
          label={t("settings.host.terminalProfiles.moveUp")}
          disabled={isFirst}
          onPress={() => onMove(id, -1)}
        />
        <IconButton
          {...button}
          icon={ArrowDown}
          label={t("settings.host.terminalProfiles.moveDown")}
          disabled={isLast}
          onPress={() => onMove(id, 1)}
        />
        <IconButton
          {...button}
          icon={Pencil}
          label={t("settings.host.terminalProfiles.editProfile")}
          onPress={() => onEdit(profile)}
        />
        <IconButton
          {...button}
          icon={Trash2}
          label={t("settings.host.terminalProfiles.remove")}
          onPress={() => onRemove(profile)}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, fontFamily, spacing, text }) => ({
  // In a narrow window the buttons stand below the texts.
  row: {
    paddingVertical: spacing[3],
    gap: spacing[3],
    flexDirection: { xs: "column", md: "row" },
    alignItems: { xs: "stretch", md: "center" },
  },
  main: {
    flexGrow: { xs: 0, md: 1 },
    flexShrink: 1,
    minWidth: 0,
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[3],
  },
  texts: { flex: 1, minWidth: 0, gap: spacing[0.5] },
  command: { color: colors.foregroundMuted, ...text.caption, fontFamily: fontFamily.mono },
  actions: { flexDirection: "row", justifyContent: "flex-end", gap: spacing[1] },
}));
