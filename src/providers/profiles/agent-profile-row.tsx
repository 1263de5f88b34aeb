/*
 * Shows one profile as a settings row: glyph, name, a summary of its tags and, if there are any,
 * its notes. The row keeps no state; editing and removing are reported to the parent with the
 * profile's id. The place in the list and onMove go to ProfileRow unchanged, through the rest
 * props.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { AgentProfile } from "@/protocol/agent-profiles";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import { FileText } from "@/ui/icons";
import { ProfileRow } from "@/ui/settings-rows/profile-row";
import { settingsStyles } from "@/ui/settings-rows/settings-styles";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { AgentProfileGlyph } from "./agent-profile-glyph";
import { buildAgentProfileTags } from "./agent-profile-tags";

interface Props {
  profile: AgentProfile;
  /**
   * Passed on to buildAgentProfileTags, also while undefined.
   */
  entries: readonly ProviderSnapshotEntry[] | undefined;
  isFirst: boolean;
  isLast: boolean;
  onEdit: (id: string) => void;
  onRemove: (id: string) => void;
  onMove: (id: string, delta: -1 | 1) => void;
}

/** One profile in its host's settings. */
export function AgentProfileRow({ profile, entries, onEdit, onRemove, ...place }: Props) {
  const { t } = useTranslation();
  // Empty notes are turned into false below, because React Native doesn't accept a bare string
  // outside a Text, not even an empty one.
  const { id, name, icon, color, notes } = profile;
  return (
    <ProfileRow
      {...place}
      kind="agent"
      id={id}
      onEdit={() => onEdit(id)}
      onRemove={() => onRemove(id)}
      icon={
        <View style={styles.glyph}>
          <AgentProfileGlyph icon={icon} color={color} />
        </View>
      }
    >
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
    </ProfileRow>
  );
}

/**
 * In the title line the summary gives way first: the name doesn't shrink and is cut only at the
 * full width of the row. The summary's minWidth of 0 lets it become narrower than its text. The
 * glyph's column is as wide as AgentProfileGlyph draws by default, so the two sizes have to change
 * together.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  glyph: { width: ICON_SIZE.md, paddingTop: 2 },
  title: { flexDirection: "row", alignItems: "baseline", gap: spacing[2] },
  name: { flexShrink: 0, maxWidth: "100%" },
  summary: { flexShrink: 1, minWidth: 0, color: colors.foregroundMuted, ...text.caption },
  notes: { flexDirection: "row", gap: spacing[1], marginTop: spacing[0.5] },
  notesIcon: { paddingTop: 3 },
  notesText: { flexShrink: 1, color: colors.foregroundMuted, ...text.caption },
}));
