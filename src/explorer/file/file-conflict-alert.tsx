/*
 * Turns the model's conflict callout into the state of a warning strip, and draws that strip. The
 * function joins the callout with the callbacks that can settle it, so that each kind carries just
 * what its buttons need; the component then works from that state alone. A deleted file gets a
 * message but no button.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { resolveAccentColor } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { TriangleAlert } from "@/ui/icons";
import type { FileConflictCallout } from "./file-editor-model";

/** A conflict, and what the person can do about it. */
export type FileConflictAlertState =
  | { kind: "changed"; canOverwrite: boolean; onReload: () => void; onOverwrite: () => void }
  | { kind: "deleted" }
  | { kind: "checkFailed"; retrying: boolean; onRetry: () => void };

export function fileConflictAlertState({
  callout,
  onOverwrite,
  onReload,
  onRetry,
  retrying,
}: {
  callout: FileConflictCallout | null;
  onOverwrite: () => void;
  onReload: () => void;
  onRetry: () => void;
  retrying: boolean;
}): FileConflictAlertState | undefined {
  // A null callout becomes `undefined` through the optional chaining and falls into the first
  // case: no conflict, no state.
  switch (callout?.kind) {
    case undefined:
      return undefined;
    case "deleted":
      return { kind: "deleted" };
    case "checkFailed":
      return { kind: "checkFailed", retrying, onRetry };
    // `onOverwrite` is handed on even when `canOverwrite` is false; the strip then leaves out its
    // button.
    case "changed":
      return { kind: "changed", canOverwrite: callout.canOverwrite, onReload, onOverwrite };
  }
}

/**
 * Looked up by the state's `kind`, so a new kind needs an entry here too.
 */
const titles = {
  changed: "panels.file.editor.changedOnDisk",
  deleted: "panels.file.editor.deletedTitle",
  checkFailed: "panels.file.editor.checkFailedTitle",
} as const;

/** Says that the text on screen and the file on the host are at odds. */
export function FileConflictAlert({ state }: { state: FileConflictAlertState }) {
  const { t } = useTranslation();
  const { theme } = useUnistyles();
  const color = resolveAccentColor("warning", theme);
  // True where the host's file has changed and the text here is modified as well, so that keeping
  // one gives up the other.
  const isLost = state.kind === "changed" && state.canOverwrite;
  // Null draws the title alone. For example, "changed" with `canOverwrite` false gives null and
  // just the reload button, while "deleted" and "checkFailed" both get the preserved text.
  const description = isLost ? "conflictDescription" : state.kind === "changed" ? null : "preservedDescription";
  return (
    <View testID="file-conflict-alert" role="alert" style={[styles.strip, inlineDynamicStyle({ borderColor: color })]}>
      <TriangleAlert size={theme.iconSize.sm} color={color} />
      <View style={styles.message}>
        <Text style={[styles.title, inlineDynamicStyle({ color })]}>{t(titles[state.kind])}</Text>
        {description && <Text style={styles.description}>{t(`panels.file.editor.${description}`)}</Text>}
      </View>
      {state.kind === "changed" && (
        <View style={styles.actions}>
          {state.canOverwrite && (
            <Button variant="outline" size="sm" onPress={state.onOverwrite}>
              {t("panels.file.editor.overwrite")}
            </Button>
          )}
          <Button variant="outline" size="sm" onPress={state.onReload}>
            {t("panels.file.editor.reload")}
          </Button>
        </View>
      )}
      {state.kind === "checkFailed" && (
        <View style={styles.actions}>
          <Button variant="outline" size="sm" loading={state.retrying} onPress={state.onRetry}>
            {t("common.actions.retry")}
          </Button>
        </View>
      )}
    </View>
  );
}

/**
 * The message starts from a width of 180 and takes what is spare. Buttons that no longer fit
 * beside it wrap to the next row, where the auto margin keeps them at the far end.
 */
const styles = StyleSheet.create(({ borderWidth, colors, fontWeight, spacing, text }) => ({
  strip: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "center",
    gap: spacing[2],
    minHeight: 48,
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[2],
    borderBottomWidth: borderWidth[1],
    backgroundColor: colors.surface1,
  },
  message: { flexGrow: 1, flexShrink: 1, flexBasis: 180, minWidth: 0 },
  title: { ...text.body, fontWeight: fontWeight.medium },
  description: { ...text.caption, color: colors.foregroundMuted },
  actions: { flexDirection: "row", flexShrink: 0, gap: spacing[2], marginLeft: "auto" },
}));
