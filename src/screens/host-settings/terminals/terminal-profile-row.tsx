import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { TerminalProfile } from "@/protocol/terminal-records";
import { ProfileRowActions } from "@/ui/settings-rows/profile-row-actions";
import { settingsStyles } from "@/ui/settings-rows/settings-styles";
import { ICON_SIZE } from "@/ui/theme/scales";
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
  const { id, name, command, args = [] } = profile;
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
      <ProfileRowActions
        kind="terminal"
        id={id}
        isFirst={isFirst}
        isLast={isLast}
        onMove={onMove}
        onEdit={() => onEdit(profile)}
        onRemove={() => onRemove(profile)}
      />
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
}));
