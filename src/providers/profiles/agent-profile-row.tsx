import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { AgentProfile } from "@/protocol/agent-profiles";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import { FileText } from "@/ui/icons";
import { ProfileRowActions } from "@/ui/settings-rows/profile-row-actions";
import { settingsStyles } from "@/ui/settings-rows/settings-styles";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { AgentProfileGlyph } from "./agent-profile-glyph";
import { buildAgentProfileTags } from "./agent-profile-tags";

interface Props {
  profile: AgentProfile;
  entries: readonly ProviderSnapshotEntry[] | undefined;
  isFirst: boolean;
  isLast: boolean;
  onEdit: (id: string) => void;
  onRemove: (id: string) => void;
  onMove: (id: string, delta: -1 | 1) => void;
}

/** One profile in its host's settings. */
export function AgentProfileRow({ profile, entries, isFirst, isLast, onEdit, onRemove, onMove }: Props) {
  const { t } = useTranslation();
  const { id, name, icon, color, notes } = profile;
  return (
    <View testID={`agent-profile-row-${id}`} style={[settingsStyles.row, styles.row]}>
      <View style={styles.main}>
        <View style={styles.glyph}>
          <AgentProfileGlyph icon={icon} color={color} />
        </View>
        <View style={styles.texts}>
          <View style={styles.title}>
            <Text numberOfLines={1} style={[settingsStyles.rowTitle, styles.name]}>
              {name}
            </Text>
            <Text numberOfLines={1} style={styles.summary}>
              {buildAgentProfileTags(profile, entries, t).join(" · ")}
            </Text>
          </View>
          {!!notes && (
            <View style={styles.notes}>
              <View style={styles.notesIcon}>
                <ThemedIcon icon={FileText} size={ICON_SIZE.xs} color={foregroundMuted} />
              </View>
              <Text numberOfLines={2} testID={`agent-profile-notes-${id}`} style={styles.notesText}>
                {notes}
              </Text>
            </View>
          )}
        </View>
      </View>
      <ProfileRowActions
        kind="agent"
        id={id}
        isFirst={isFirst}
        isLast={isLast}
        onMove={onMove}
        onEdit={() => onEdit(id)}
        onRemove={() => onRemove(id)}
      />
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  // In a narrow window the buttons stand below the texts.
  row: {
    minHeight: 56,
    paddingVertical: spacing[3],
    gap: spacing[3],
    flexDirection: { xs: "column", md: "row" },
    alignItems: { xs: "stretch", md: "center" },
  },
  main: { flexGrow: { xs: 0, md: 1 }, flexShrink: 1, minWidth: 0, flexDirection: "row", gap: spacing[3] },
  glyph: { width: ICON_SIZE.md, paddingTop: 2 },
  texts: { flex: 1, minWidth: 0, gap: spacing[1] },
  title: { flexDirection: "row", alignItems: "baseline", gap: spacing[2] },
  name: { flexShrink: 0, maxWidth: "100%" },
  summary: { flexShrink: 1, minWidth: 0, color: colors.foregroundMuted, ...text.caption },
  notes: { flexDirection: "row", gap: spacing[1] },
  notesIcon: { paddingTop: 3 },
  notesText: { flexShrink: 1, color: colors.foregroundMuted, ...text.caption },
}));
