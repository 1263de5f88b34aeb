/*
 * Draws a find bar with an optional row for replacing, and turns its keys and buttons into calls
 * to the caller. The caller owns the query, the replacement and the matches; the one state kept
 * here is whether the replace row is open. Typing goes out through `onQueryChange`, comes back as
 * `query`, and is written into the field only where the two differ. Both fields share one key
 * handler, and on the web the root listens for Escape as well.
 */
import { useImperativeHandle, useLayoutEffect, useRef, useState, type Ref, type RefObject } from "react";
import { useTranslation } from "react-i18next";
import { Text, View, type TextInputKeyPressEvent } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { Button } from "../controls/button";
import { IconButton } from "../controls/icon-button";
import { smallIconButtonChromeFrameSize } from "../controls/icon-button-chrome";
import { ArrowDown, ArrowUp, ChevronDown, ChevronRight, X } from "../icons";
import { isImeComposingKeyboardEvent } from "../keyboard/is-ime-composing";
import type { EditingTextInputHandle } from "../text-input/editing-text-input-props";
import { useIsCompactFormFactor } from "../use-compact-form-factor";
import { FindField } from "./find-field";
import { findShortcutPlatform, isFindShortcut } from "./find-shortcut";

export interface PaneFindHandle {
  /** Selects the query, so that the next letter begins another one. */
  focus: () => void;
}

interface Props {
  ref?: Ref<PaneFindHandle>;
  query: string;
  /** How many matches there are, and which is shown. */
  status: string;
  /**
   * Turns off the arrows and the replace buttons only. Enter in a field does not ask for it, so
   * `onNext` and `onPrevious` can be called while it is false.
   */
  canNavigate: boolean;
  onQueryChange: (text: string) => void;
  onNext: () => void;
  onPrevious: () => void;
  onClose: () => void;
  /**
   * Without it there is neither the toggle nor the second row.
   */
  replace?: {
    value: string;
    onChange: (text: string) => void;
    onReplace: () => void;
    onReplaceAll: () => void;
  };
}

/** What a page says of a pressed key. Phones only name it. */
interface PressedKey {
  key: string;
  metaKey?: boolean;
  ctrlKey?: boolean;
  shiftKey?: boolean;
  altKey?: boolean;
  isComposing: boolean;
  keyCode: number;
}
interface PageKeyEvent {
  nativeEvent: PressedKey;
  preventDefault: () => void;
  stopPropagation: () => void;
}

/**
 * Brings a text that was changed from outside into the field. The comparison keeps typing from
 * being written back: after "ab" is typed, the query returns as "ab", equals what the field holds,
 * and nothing is replaced. An undefined text or a field that is not mounted is passed over.
 */
function useFieldText(field: RefObject<EditingTextInputHandle | null>, text: string | undefined): void {
  useLayoutEffect(() => {
    if (text !== undefined && field.current && field.current.getText() !== text) field.current.replaceText(text);
  }, [field, text]);
}

/** Finds, and where it is wanted replaces, in whatever a pane shows. */
export function PaneFind({
  ref,
  query,
  status,
  canNavigate,
  onQueryChange,
  onNext,
  onPrevious,
  onClose,
  replace,
}: Props) {
  const { t } = useTranslation();
  const compact = useIsCompactFormFactor();
  // Never below 28: a button frame of 24 still gives 28, while one of 32 gives 32. The fields and
  // the toggle share this height.
  const height = Math.max(28, smallIconButtonChromeFrameSize(compact));
  const queryField = useRef<EditingTextInputHandle>(null);
  const replaceField = useRef<EditingTextInputHandle>(null);
  const [isReplacing, setReplacing] = useState(false);
  useFieldText(queryField, query);
  // While the row is closed there is no field to write to. When it opens, the field starts from
  // `initialValue` instead.
  useFieldText(replaceField, replace?.value);

  function focus(): void {
    const field = queryField.current;
    field?.focus();
    // After the focus, so that the selection is made in a field that has it. For "abc" it runs
    // from 0 to 3, and the next letter replaces all of it. Not every handle has this method, hence
    // the second `?.`.
    field?.setSelectionRange?.(0, field.getText().length);
  }
  // The empty list is enough: `focus` reads only a ref, so the function of the first render does
  // not go stale.
  useImperativeHandle(ref, () => ({ focus }), []);

  function handleKey(event: TextInputKeyPressEvent): void {
    const key = event.nativeEvent as unknown as PressedKey;
    // During composition, Enter and Escape belong to the input method and must neither change the
    // match nor close the bar.
    if (isImeComposingKeyboardEvent(key)) return;
    // Where the platform names only the key, the modifiers count as not held, so Enter goes to the
    // next match.
    const { metaKey = false, ctrlKey = false, shiftKey = false, altKey = false } = key;
    // Inside the bar the shortcut selects the query again, from the replace field too. Any other
    // key is looked up by its name: Escape closes, Enter goes on, Shift+Enter goes back, and a
    // letter finds nothing and is left to the field.
    const run = isFindShortcut({ key: key.key, metaKey, ctrlKey, shiftKey, altKey }, findShortcutPlatform())
      ? focus
      : { Escape: onClose, Enter: shiftKey ? onPrevious : onNext }[key.key];
    if (!run) return;
    // Keeps the browser's own action for the key from following. The web listener for the find
    // shortcut also skips events marked this way.
    event.preventDefault();
    // An Escape that travelled on from a field to the root's `onKeyDown` would call `onClose` a
    // second time.
    event.stopPropagation();
    run();
  }
  /** Also while one of the buttons has the focus. */
  const closing: object = isWeb
    ? {
        onKeyDown(event: PageKeyEvent) {
          // Other keys pass through untouched, so Enter on a focused button still presses it.
          if (event.nativeEvent.key !== "Escape" || isImeComposingKeyboardEvent(event.nativeEvent)) return;
          event.preventDefault();
          event.stopPropagation();
          onClose();
        },
      }
    : {};

  return (
    <View {...closing} role="group" aria-label={t("paneFind.title")} style={styles.widget}>
      {replace && (
        <IconButton
          size="small"
          compact={compact}
          icon={isReplacing ? ChevronDown : ChevronRight}
          label={t("paneFind.toggleReplace")}
          open={isReplacing}
          onPress={() => setReplacing(!isReplacing)}
          style={{ height }}
        />
      )}
      <View style={styles.rows}>
        <View style={styles.row}>
          <FindField
            ref={queryField}
            autoFocus
            label={t("paneFind.placeholder")}
            initialValue={query}
            height={height}
            returnKeyType="search"
            onChangeText={onQueryChange}
            onKeyPress={handleKey}
            trailing={
              <Text role="status" aria-live="polite" aria-label={t("paneFind.matches")} style={styles.status}>
                {status}
              </Text>
            }
          />
          <IconButton
            size="small"
            compact={compact}
            icon={ArrowUp}
            label={t("paneFind.previous")}
            disabled={!canNavigate}
            onPress={onPrevious}
          />
          <IconButton
            size="small"
            compact={compact}
            icon={ArrowDown}
            label={t("paneFind.next")}
            disabled={!canNavigate}
            onPress={onNext}
          />
          <IconButton size="small" compact={compact} icon={X} label={t("paneFind.close")} onPress={onClose} />
        </View>
        {replace && isReplacing && (
          <View style={styles.row}>
            <FindField
              ref={replaceField}
              label={t("paneFind.replaceWith")}
              initialValue={replace.value}
              height={height}
              onChangeText={replace.onChange}
              onKeyPress={handleKey}
            />
            <Button
              size={compact ? "sm" : "xs"}
              variant="ghost"
              disabled={!canNavigate}
              onPress={() => replace.onReplace()}
            >
              {t("paneFind.replace")}
            </Button>
            <Button
              size={compact ? "sm" : "xs"}
              variant="ghost"
              disabled={!canNavigate}
              onPress={() => replace.onReplaceAll()}
            >
              {t("paneFind.replaceAll")}
            </Button>
          </View>
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create((theme) => ({
  widget: {
    width: 340,
    maxWidth: "100%",
    flexDirection: "row",
    gap: theme.spacing[1],
    padding: theme.spacing[1],
    borderWidth: theme.borderWidth[1],
    borderColor: theme.colors.border,
    borderRadius: theme.borderRadius.lg,
    backgroundColor: theme.colors.popover,
    boxShadow: "0 4px 16px rgba(0, 0, 0, 0.24)",
  },
  rows: { flex: 1, minWidth: 0, gap: theme.spacing[1] },
  row: { flexDirection: "row", alignItems: "center", gap: theme.spacing[1] },
  status: { ...theme.text.caption, color: theme.colors.foregroundMuted },
}));
