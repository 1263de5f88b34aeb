/*
 * Holds the typed query, starts the file search with it and shows the field above the lazily
 * loaded results. Keys meet in one handler, which deals with Escape and Backspace itself and
 * passes the rest down to the results. A page reaches that handler through the keys handle, while
 * in a phone's sheet the field calls it directly. Whether the command center is open, and in which
 * scope, is kept in the shared store, so closing here means changing the store.
 */
import { Suspense, useEffect, useImperativeHandle, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isNative } from "@/device/platform";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { Folder, X } from "@/ui/icons";
import { keyboardShortcutsStore } from "@/ui/keyboard/keyboard-shortcuts-store";
import { useKeyboardShortcutsStore } from "@/ui/keyboard/use-keyboard-shortcuts-store";
import { AdaptiveTextInput } from "@/ui/text-input/adaptive-text-input";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { KeyHandler, KeyHandlerRef } from "./command-center-keys";
import { LazyResults } from "./lazy-results";
import { useWorkspaceFileSearch } from "./use-workspace-file-search";

/** A sheet that is still coming up would lose the keyboard again. */
const SHEET_FOCUS_MS = 300;

/**
 * Only the scope goes; the typed query stays and is then matched against the other sections as
 * well.
 */
const clearScope = () => keyboardShortcutsStore.getState().setCommandCenterScope(null);

/** The field and what it finds. It begins anew with each opening. */
export function CommandCenterSearch({ keys }: { keys: KeyHandlerRef }) {
  const { t } = useTranslation();
  const scope = useKeyboardShortcutsStore((state) => state.commandCenterScope);
  const [query, setQuery] = useState("");
  // In the file scope the search is enabled even before anything is typed. Without that scope,
  // blanks alone do not enable it.
  const search = useWorkspaceFileSearch({ enabled: scope === "files" || query.trim() !== "", query });
  const resultKeys = useRef<KeyHandler>(null);

  // On a phone, one press of Enter is reported twice: as a key, and as the end of editing in the field. The first
  // report may have closed the command center, so the store is asked whether it is still open.
  const press: KeyHandler = (name) => {
    const { commandCenterOpen, commandCenterScope, setCommandCenterOpen } = keyboardShortcutsStore.getState();
    if (!commandCenterOpen) return false;
    if (name === "Escape") {
      setCommandCenterOpen(false);
      return true;
    }
    // Backspace leaves the scope only when the field holds nothing but blanks. Otherwise it falls
    // through to the results, which do not take it, and the field deletes a letter as usual.
    if (name === "Backspace" && query.trim() === "" && commandCenterScope !== null) {
      clearScope();
      return true;
    }
    // The handler is null until the lazy results have mounted; keys pressed before that count as
    // unhandled.
    return resultKeys.current?.(name) ?? false;
  };
  // Renewed on every commit for want of a dependency list, so whoever holds the handle gets a
  // press that knows the current query.
  useImperativeHandle(keys, () => press);

  // A narrow browser window is compact as well, but has no sheet, so the platform has to be asked
  // too.
  const isSheet = useIsCompactFormFactor() && isNative;
  const field = useRef<EditingTextInputHandle>(null);
  useEffect(() => {
    if (!isSheet) return;
    const timer = setTimeout(() => field.current?.focus(), SHEET_FOCUS_MS);
    // Closing within those 300 ms cancels the timer, and nothing tries to focus a field that is
    // gone.
    return () => clearTimeout(timer);
  }, [isSheet]);

  // What is pressed for it goes away, and the keyboard with it.
  function leaveScope(): void {
    clearScope();
    field.current?.focus();
  }

  const placeholder = t(scope === "files" ? "shell.commandCenter.filePlaceholder" : "shell.commandCenter.placeholder");
  // The status box keeps its size with or without the spinner, so the field does not change width
  // when a search begins. Only the results sit inside Suspense: the field can be typed in while
  // they load.
  return (
    <>
      <View testID="command-center-header" style={styles.header}>
        {scope === "files" && <ScopeChip label={t("shell.commandCenter.files")} onPress={leaveScope} />}
        <AdaptiveTextInput
          ref={field}
          testID="command-center-input"
          placeholder={placeholder}
          accessibilityLabel={placeholder}
          autoFocus
          autoCapitalize="none"
          autoCorrect={false}
          onChangeText={setQuery}
          // A page hears its keys for the whole window.
          onKeyPress={isSheet ? ({ nativeEvent }) => void press(nativeEvent.key) : undefined}
          onSubmitEditing={isSheet ? () => void press("Enter") : undefined}
          style={styles.field}
        />
        <View testID="command-center-file-search-status" style={styles.status}>
          {search.loading && (
            <View
              testID="command-center-file-search-loading"
              role="progressbar"
              aria-label={t("shell.commandCenter.searchingFiles")}
              style={styles.spinner}
            >
              <LoadingSpinner />
            </View>
          )}
        </View>
      </View>
      {search.error !== null && (
        <Text testID="command-center-file-search-error" aria-live="polite" style={styles.error}>
          {`${t("common.errors.error")}: ${search.error}`}
        </Text>
      )}
      <Suspense>
        <LazyResults query={query} scope={scope} search={search} keys={resultKeys} />
      </Suspense>
    </>
  );
}

/**
 * The whole chip is a single button, so pressing the folder or the label leaves the scope just as
 * the cross does. The hitSlop widens the small target by 8 on each side.
 */
function ScopeChip({ label, onPress }: { label: string; onPress: () => void }) {
  return (
    <Pressable
      testID="command-center-files-scope"
      role="button"
      hitSlop={8}
      onPress={onPress}
      style={({ pressed }) => [styles.chip, pressed && styles.pressedChip]}
    >
      <ThemedIcon icon={Folder} size={14} color={foregroundMuted} />
      <Text style={styles.chipLabel}>{label}</Text>
      <ThemedIcon icon={X} size={12} color={foregroundMuted} />
    </Pressable>
  );
}

/**
 * Scaling leaves the layout untouched: a spinner 20 wide would be drawn 14 wide, yet still take up
 * 20. The status box therefore has fixed measures and centres it.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, fontSize, spacing, text }) => ({
  header: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    paddingHorizontal: spacing[4],
    borderBottomWidth: borderWidth[1],
    borderBottomColor: colors.border,
  },
  field: {
    flex: 1,
    minWidth: 0,
    paddingVertical: spacing[3],
    fontSize: fontSize.lg,
    // The one field here always has the focus.
    _web: { outlineWidth: 0, textOverflow: "ellipsis" },
  },
  status: { width: 14, height: 14, alignItems: "center", justifyContent: "center" },
  spinner: { transform: [{ scale: 0.7 }] },
  error: { paddingHorizontal: spacing[4], paddingTop: spacing[2], color: colors.destructive, ...text.caption },
  chip: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[1],
    paddingHorizontal: spacing[2],
    paddingVertical: spacing[0.5],
    borderRadius: borderRadius.md,
    backgroundColor: colors.surface2,
  },
  pressedChip: { backgroundColor: colors.surface3 },
  chipLabel: { color: colors.foreground, ...text.caption },
}));
