/*
 * Draws one setup command as a header that can be pressed and, below it, its log and error. The
 * row holds no state: the parent passes in what buildCommandRowState worked out, and a press only
 * calls onToggle, so the row opens or closes when the parent renders it again. SetupLog and
 * SetupError are also used by the panel itself, for a log or an error that no command row shows.
 */
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { ScrollableCodeSurface } from "@/ui/controls/scrollable-code-surface";
import { ChevronDown, ChevronRight, CircleAlert, CircleCheck } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { buildCommandRowState, formatSetupDuration, type WorkspaceSetupCommand } from "./command-rows";

interface Props {
  command: WorkspaceSetupCommand;
  /**
   * Follows the builder's return type, so a change of its fields shows up here as a type error and
   * not as a stale copy.
   */
  state: ReturnType<typeof buildCommandRowState>;
  onToggle: () => void;
}

/** A command of the setup: how it went, and what it said. */
export function SetupCommandRow({ command: { command, status, durationMs }, state, onToggle }: Props) {
  // The log here is the prepared one, with overwritten text removed and null when blank; the raw
  // command.log is not read in this row. The error is null unless this command failed.
  const { isExpandable, showDetail, log, error } = state;
  return (
    <View style={styles.row}>
      <Pressable
        role="button"
        aria-expanded={showDetail}
        aria-disabled={!isExpandable}
        disabled={!isExpandable}
        onPress={onToggle}
        style={({ pressed }) => [styles.header, pressed && styles.pressed]}
      >
        <CommandStatusIcon status={status} />
        <Text style={styles.command} numberOfLines={showDetail ? undefined : 1}>
          {command}
        </Text>
        {durationMs !== undefined && <Text style={styles.duration}>{formatSetupDuration(durationMs)}</Text>}
        <ThemedIcon icon={showDetail ? ChevronDown : ChevronRight} size={14} color={foregroundMuted} />
      </Pressable>
      {showDetail && (
        <>
          <SetupLog text={log} isGrowing={status === "running"} />
          {error && <SetupError text={error} />}
        </>
      )}
    </View>
  );
}

/**
 * Two statuses are matched by name and whatever is left gets the red alert, so a further status
 * would look like a failure until it has its own branch.
 */
function CommandStatusIcon({ status }: Pick<WorkspaceSetupCommand, "status">) {
  if (status === "running") return <LoadingSpinner size={14} />;
  if (status === "completed")
    return <ThemedIcon icon={CircleCheck} size={14} color={({ palette }) => palette.green[500]} />;
  return <ThemedIcon icon={CircleAlert} size={14} color={({ palette }) => palette.red[500]} />;
}

/** Null: there was nothing to say. */
export function SetupLog({ text, isGrowing }: { text: string | null; isGrowing: boolean }) {
  const { t } = useTranslation();
  const label = t("workspace.setup.accessibility.log");
  // Both branches carry the same testID and label, so tests and screen readers find the log
  // whether or not there was output.
  if (text === null) {
    return (
      <Text style={styles.noOutput} testID="workspace-setup-log" aria-label={label}>
        {t("workspace.setup.log.noOutput")}
      </Text>
    );
  }
  return (
    <ScrollableCodeSurface
      maxHeight={400}
      isGrowing={isGrowing}
      testID="workspace-setup-log"
      accessibilityLabel={label}
    >
      {text}
    </ScrollableCodeSurface>
  );
}

/**
 * Has no case for missing text: both callers render it only when there is an error. The alert role
 * lets screen readers announce it when it appears.
 */
export function SetupError({ text }: { text: string }) {
  return (
    <Text selectable role="alert" style={styles.error}>
      {text}
    </Text>
  );
}

/**
 * The header is at least 44 high on the smallest breakpoint and 36 from md up. Its hover colour
 * sits under _web because it applies to the web alone.
 */
const styles = StyleSheet.create(({ borderRadius, colors, fontFamily, fontSize, spacing, text }) => ({
  row: { gap: spacing[2] },
  header: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    minHeight: { xs: 44, md: 36 },
    paddingHorizontal: spacing[2],
    borderRadius: borderRadius.md,
    _web: { _hover: { backgroundColor: colors.highlight.hovered } },
  },
  pressed: { backgroundColor: colors.highlight.pressed },
  command: { flex: 1, color: colors.foreground, fontFamily: fontFamily.mono, fontSize: fontSize.code },
  duration: { color: colors.foregroundMuted, ...text.caption },
  noOutput: { paddingHorizontal: spacing[4], color: colors.foregroundMuted, fontStyle: "italic", ...text.body },
  error: {
    padding: spacing[3],
    borderWidth: 1,
    borderColor: colors.statusDanger,
    borderRadius: borderRadius.lg,
    color: colors.statusDanger,
    ...text.body,
  },
}));
