/*
 * Draws the recent provider sessions as rows that can be pressed to import one. The caller passes
 * the sessions and the key of the one being imported, and from that key each row learns whether it
 * is the busy one and whether presses are off. Folder labels are worked out once for the whole
 * list and reach the rows as plain strings, which a memoized row can compare by value. A press
 * hands the session back to the caller, and the import itself is not started here.
 */
import { memo, useMemo } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHostProjects } from "@/host-runtime/across-hosts/use-projects";
import { formatTimeAgo } from "@/i18n/time-ago";
import type { RecentProviderSessionDescriptor } from "@/protocol/agent-records";
import { useProviderIcon } from "@/providers/icons/use-provider-icon";
import { ariaState } from "@/ui/controls/aria-state";
import { rowHighlightStyle } from "@/ui/row/row-highlight";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { buildSessionKey } from "./session-lists";
import { formatDirectoryLabel, resolveDirectoryLabel } from "./session-places";
import { getPromptPreview, getSessionTitle } from "./session-texts";

interface Props {
  serverId: string;
  sessions: readonly RecentProviderSessionDescriptor[];
  /** False where all sessions are of one workspace. */
  showsFolders: boolean;
  /** The session that is being imported. */
  importingKey: string | null;
  onPress: (session: RecentProviderSessionDescriptor) => void;
}

/** By path: however many sessions there are, they come from a few folders. */
function useFolderLabels(serverId: string, sessions: Props["sessions"]): ReadonlyMap<string, string> {
  // Keeps one array per server id; a literal in the call below would be a new argument on each
  // render.
  const serverIds = useMemo(() => [serverId], [serverId]);
  const projects = useHostProjects(serverIds);
  return useMemo(() => {
    const roots = projects.map(({ iconWorkingDir, projectName }) => ({ rootPath: iconWorkingDir, name: projectName }));
    // The set drops repeated paths, so ten sessions from two folders resolve two labels and not
    // ten.
    const folders = new Set(sessions.map(({ cwd }) => cwd));
    return new Map([...folders].map((cwd) => [cwd, formatDirectoryLabel(resolveDirectoryLabel(cwd, roots))]));
  }, [projects, sessions]);
}

export function SessionRows({ serverId, sessions, showsFolders, importingKey, onPress }: Props) {
  const folderLabels = useFolderLabels(serverId, sessions);
  return (
    <View>
      {sessions.map((session) => {
        // useImportStep builds its importingKey with the same function, so comparing the two
        // strings finds the busy row.
        const key = buildSessionKey(session);
        return (
          <ImportSessionSheetRow
            key={key}
            serverId={serverId}
            session={session}
            folder={showsFolders ? folderLabels.get(session.cwd) : undefined}
            isImporting={key === importingKey}
            disabled={importingKey !== null}
            onPress={onPress}
          />
        );
      })}
    </View>
  );
}

interface RowProps {
  serverId: string;
  session: RecentProviderSessionDescriptor;
  /**
   * Undefined leaves the folder line out, and so does an empty label.
   */
  folder: string | undefined;
  isImporting: boolean;
  disabled: boolean;
  onPress: Props["onPress"];
}

/**
 * The comparison of props is shallow, so a row is skipped only while session and onPress keep
 * their identity. An onPress made anew by the caller on each render would draw the whole list
 * again.
 */
const ImportSessionSheetRow = memo(function ImportSessionSheetRow(props: RowProps) {
  const { serverId, session, folder, isImporting, disabled, onPress } = props;
  const { t } = useTranslation();
  const icon = useProviderIcon(session.providerId, serverId);
  // During an import all rows refuse presses, but the highlight is told so only for the waiting
  // ones: for the busy row, disabled && !isImporting is false. That row also shows the importing
  // text where the time was, and a session without lastActivityAt shows no time.
  return (
    <Pressable
      role="button"
      {...ariaState({ disabled, busy: isImporting })}
      disabled={disabled}
      onPress={() => onPress(session)}
      style={({ pressed }) => [
        styles.row,
        rowHighlightStyle({ pressed, disabled: disabled && !isImporting }, { hovers: true }),
      ]}
    >
      <View style={styles.icon}>
        <ThemedIcon icon={icon} size={16} color={foregroundMuted} />
      </View>
      <View style={styles.texts}>
        <View style={styles.firstLine}>
          <Text numberOfLines={1} style={styles.title}>
            {getSessionTitle(session)}
          </Text>
          <Text style={styles.detail}>
            {isImporting
              ? t("importSession.row.importing")
              : session.lastActivityAt && formatTimeAgo(new Date(session.lastActivityAt), t)}
          </Text>
        </View>
        <Text numberOfLines={2} style={styles.detail}>
          {getPromptPreview(session)}
        </Text>
        {folder && (
          <Text numberOfLines={1} style={styles.folder}>
            {folder}
          </Text>
        )}
      </View>
    </Pressable>
  );
});

/**
 * The row's negative margin and its equal padding cancel out: the highlight reaches past the text
 * on both sides while the text stays in line with what is around the list.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  row: {
    flexDirection: "row",
    gap: spacing[3],
    minHeight: 44,
    marginHorizontal: -spacing[3],
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[2],
    borderRadius: borderRadius.md,
  },
  // In the middle of the first line.
  icon: { height: text.body.lineHeight, justifyContent: "center" },
  texts: { flex: 1, minWidth: 0, gap: spacing[0.5] },
  firstLine: { flexDirection: "row", alignItems: "baseline", gap: spacing[3] },
  title: { flex: 1, minWidth: 0, color: colors.foreground, ...text.body },
  detail: { color: colors.foregroundMuted, ...text.caption },
  folder: { color: colors.foregroundMuted, ...text.caption },
}));
