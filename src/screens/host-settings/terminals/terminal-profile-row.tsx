/*
 * Fits a terminal profile into the general profile row, with its icon, its name and the command
 * line it stands for. Editing and removing hand back the whole profile, while moving needs only
 * its id and direction.
 */
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { TerminalProfile } from "@/protocol/terminal-records";
import { ProfileRow } from "@/ui/settings-rows/profile-row";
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

/**
 * What is not named here, namely isFirst, isLast and onMove, goes on to ProfileRow untouched. A
 * property added to Props would go there too unless it is taken out in this line.
 */
export function TerminalProfileRow({ profile, onEdit, onRemove, ...place }: Props) {
  // A profile may have no arguments, and the empty list lets the command be formatted in the same
  // way then.
  const { id, name, command, args = [] } = profile;
  return (
    <ProfileRow
      {...place}
      kind="terminal"
      id={id}
      onEdit={() => onEdit(profile)}
      onRemove={() => onRemove(profile)}
      icon={
        <View style={styles.icon}>
          <TerminalProfileIcon iconKey={getTerminalProfileIcon(profile)} size={ICON_SIZE.md} />
        </View>
      }
    >
      <Text numberOfLines={1} style={settingsStyles.rowTitle}>
        {name}
      </Text>
      <Text numberOfLines={1} style={styles.command}>
        {formatResolvedCommand({ command, args })}
      </Text>
    </ProfileRow>
  );
}

/**
 * The font family has to come after the caption's text style, or a family set there would replace
 * the monospaced one.
 */
const styles = StyleSheet.create(({ colors, fontFamily, text }) => ({
  icon: { alignSelf: "center" },
  command: { color: colors.foregroundMuted, ...text.caption, fontFamily: fontFamily.mono },
}));
