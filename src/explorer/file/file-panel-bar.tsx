/*
 * Draws the strip above an open file from its props alone, apart from the cursor, which it reads
 * from a store. Size and line count stand on the left, then the state of saving with vim mode and
 * cursor, then the switch between preview and source. Each part appears only when its prop is
 * given, so one bar serves files that are edited and files that are only looked at. Presses go
 * back to the owner through callbacks, and the bar keeps no state of its own.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStore } from "zustand";
import type { StoreApi } from "zustand/vanilla";
import { ActivityIndicator } from "@/ui/controls/activity-indicator";
import { SegmentedControl } from "@/ui/controls/segmented-control";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { PaneContentToolbar } from "@/ui/pane-toolbar/pane-content-toolbar";
import type { Theme } from "@/ui/theme/themes";
import { FileConflictAlert, type FileConflictAlertState } from "./file-conflict-alert";
import type { FileEditorSnapshot } from "./file-editor-model";
import { formatFileSize } from "./format-file-size";

/** Where the cursor is. Both count from 1. */
export type CursorStore = StoreApi<{ line: number; column: number }>;

export type FileViewMode = "preview" | "source";

interface Props {
  /** In bytes. */
  size: number;
  lineCount?: number | undefined;
  /** With `onModeChange`, what is shown of a file that can be shown in two ways. */
  mode?: FileViewMode | undefined;
  /**
   * Gets the chosen form; the bar does not change `mode` itself, so the owner has to pass the new
   * one back. The switch is left out if either of the two is missing.
   */
  onModeChange?: ((mode: FileViewMode) => void) | undefined;
  /** Only for a file that can be edited. */
  editorStatus?: FileEditorSnapshot["status"] | undefined;
  /** Why the last save failed. */
  saveError?: string | null | undefined;
  /**
   * Called when the failed-save text is pressed, which is drawn only while `editorStatus` is
   * "error".
   */
  onRetrySave?: (() => void) | undefined;
  /** Followed by its text alone: each key moves it. */
  cursor?: CursorStore | null | undefined;
  /**
   * Drawn as given. An empty string leaves it out, as null does, and is tested with a ternary
   * because `&&` would hand the empty string itself to the View, while React Native wants strings
   * inside Text.
   */
  vimMode?: string | null | undefined;
  /**
   * Drawn below the toolbar row and inside the same bar, whatever the other props are.
   */
  conflict?: FileConflictAlertState | undefined;
}

/** The strip above a file: what it is, how saving it goes, and the switch between its two forms. */
export function FilePanelBar(props: Props) {
  const { size, lineCount, mode, onModeChange, editorStatus, saveError, onRetrySave, cursor, vimMode, conflict } =
    props;
  const { t } = useTranslation();
  const sizeText = formatFileSize(size);
  // Compared with undefined and not tested for truth, so that a count of 0 still gets its text.
  const lines = lineCount !== undefined && t("panels.file.editor.lines", { count: lineCount });
  // `as const` keeps the values as the literals "preview" and "source"; widened to string they
  // would no longer match `FileViewMode`.
  const options = [
    { value: "preview", label: t("panels.file.editor.preview"), testID: "file-mode-preview" },
    { value: "source", label: t("panels.file.editor.source"), testID: "file-mode-source" },
  ] as const;
  // Of the editor states, "dirty", "saving" and "error" have a sign of their own; for others the
  // group has only its label. Vim mode and cursor do not depend on `editorStatus`.
  return (
    <View style={styles.bar}>
      <PaneContentToolbar testID="file-panel-bar" style={styles.row}>
        <View style={styles.facts}>
          <Text
            numberOfLines={1}
            aria-label={t("panels.file.editor.fileSize", { size: sizeText })}
            style={[styles.text, styles.faint, styles.size]}
          >
            {sizeText}
          </Text>
          {lines && (
            <Text numberOfLines={1} style={[styles.text, styles.faint]}>
              {lines}
            </Text>
          )}
        </View>
        <View
          role={editorStatus && "group"}
          aria-label={editorStatus && t("panels.file.editor.editorStatus", { status: editorStatus })}
          style={styles.status}
        >
          {editorStatus === "dirty" && (
            <View role="img" aria-label={t("panels.file.editor.unsavedChanges")} style={styles.dot} />
          )}
          {editorStatus === "saving" && (
            <>
              <ActivityIndicator size={14} uniProps={muted} aria-hidden />
              <Text style={styles.text}>{t("panels.file.editor.saving")}</Text>
            </>
          )}
          {editorStatus === "error" && (
            <View role="alert">
              <Tooltip enabledOnMobile>
                <TooltipTrigger role="button" onPress={onRetrySave}>
                  <Text style={[styles.text, styles.bad]}>{t("panels.file.editor.saveFailed")}</Text>
                </TooltipTrigger>
                <TooltipContent side="bottom">{saveError}</TooltipContent>
              </Tooltip>
            </View>
          )}
          {vimMode ? (
            <Text aria-label={t("panels.file.editor.vimMode", { mode: vimMode })} style={[styles.text, styles.mono]}>
              {vimMode}
            </Text>
          ) : null}
          {cursor && <CursorText cursor={cursor} />}
        </View>
        {mode && onModeChange && (
          <SegmentedControl
            size="xs"
            testID="file-preview-mode"
            value={mode}
            onValueChange={onModeChange}
            options={options}
          />
        )}
      </PaneContentToolbar>
      {conflict && <FileConflictAlert state={conflict} />}
    </View>
  );
}

/**
 * Stands outside the component so that each render passes the same function, which picks the
 * colour from the current theme.
 */
const muted = ({ colors }: Theme) => ({ color: colors.foregroundMuted });

/**
 * A component of its own for two reasons: the hook needs a store, which the bar may not have, and
 * a cursor that moves renders this text again without the whole bar.
 */
function CursorText({ cursor }: { cursor: CursorStore }) {
  const { t } = useTranslation();
  const place = useStore(cursor);
  return (
    <Text aria-label={t("panels.file.editor.cursor", place)} style={[styles.text, styles.faint]}>
      {`Ln ${place.line}, Col ${place.column}`}
    </Text>
  );
}

/**
 * In the style arrays above, `text` comes first, so that `faint` and `bad` replace its colour.
 */
const styles = StyleSheet.create(({ colors, fontFamily, spacing, text }) => ({
  bar: { flexShrink: 0 },
  row: { gap: spacing[3], paddingHorizontal: spacing[3] },
  facts: { flex: 1, minWidth: 0, flexDirection: "row", gap: spacing[2], overflow: "hidden" },
  size: { flexShrink: 0 },
  status: { flexShrink: 0, flexDirection: "row", alignItems: "center", gap: spacing[2] },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: colors.foregroundExtraMuted },
  text: { ...text.caption, color: colors.foregroundMuted },
  faint: { color: colors.foregroundExtraMuted },
  bad: { color: colors.statusDanger },
  mono: { fontFamily: fontFamily.mono },
}));
