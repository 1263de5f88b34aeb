/*
 * Shows the keyboard shortcuts in a sheet with a search field, grouped under headings. Whether the
 * sheet is open lives in a shared store, while the search text is state of the dialog and is
 * handed to the list as a prop. The list turns the person's key bindings into sections, filters
 * these by the search text, and draws a row for each shortcut that is left.
 */
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Shortcut } from "@/ui/keyboard/shortcut";
import { getShortcutOs } from "@/ui/keyboard/shortcut-os";
import { useKeyboardShortcutsStore } from "@/ui/keyboard/use-keyboard-shortcuts-store";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { useOpening } from "@/ui/sheets/use-opening";
import { filterShortcutHelpSections } from "@/ui/shortcuts/filter-shortcut-help";
import { buildKeyboardShortcutHelpSections, type ShortcutHelpRow } from "@/ui/shortcuts/shortcut-help";
import { useKeyboardShortcutOverrides } from "@/ui/shortcuts/use-keyboard-shortcut-overrides";
import { getShortcutPlatform } from "@/ui/shortcuts/use-shortcut-keys";

const snapPoints = ["70%", "92%"];

/** The list of all shortcuts, with the keys that the person has given them. */
export function KeyboardShortcutsDialog() {
  const { t } = useTranslation();
  const isOpen = useKeyboardShortcutsStore((state) => state.shortcutsDialogOpen);
  const setOpen = useKeyboardShortcutsStore((state) => state.setShortcutsDialogOpen);
  const [query, setQuery] = useState("");
  // The search field is given no value, only a callback for changes, so emptying the query here
  // would not by itself reach the text in the field. That is why the key goes to it as resetKey.
  const { key } = useOpening(isOpen, () => setQuery(""));
  return (
    <AdaptiveModalSheet
      testID="keyboard-shortcuts-dialog"
      visible={isOpen}
      onClose={() => setOpen(false)}
      snapPoints={snapPoints}
      header={{
        title: t("settings.shortcuts.dialogTitle"),
        search: {
          placeholder: t("settings.shortcuts.searchPlaceholder"),
          autoFocus: true,
          onChange: setQuery,
          resetKey: key,
        },
      }}
    >
      <FoundShortcuts query={query} />
    </AdaptiveModalSheet>
  );
}

/** Drawn only while the dialog is there, so that closed it costs nothing. */
function FoundShortcuts({ query }: { query: string }) {
  const { t } = useTranslation();
  const bindings = useKeyboardShortcutOverrides((state) => state.bindings);
  // Built apart from the filtering, so typing in the search field does not build the sections
  // again: they depend on the bindings alone.
  const sections = useMemo(() => buildKeyboardShortcutHelpSections(getShortcutPlatform(), bindings), [bindings]);
  // The search gets the translate function, and t is a dependency, so the result is worked out
  // again when the language changes and t with it.
  const found = useMemo(
    () => filterShortcutHelpSections({ sections, query, translate: t, shortcutOs: getShortcutOs() }),
    [sections, query, t],
  );
  return (
    <View testID="keyboard-shortcuts-dialog-content" style={styles.sections}>
      {found.map(({ id, titleKey, rows }) => (
        <View key={id}>
          <Text role="heading" style={styles.title}>
            {t(titleKey)}
          </Text>
          {rows.map((row) => (
            <Row key={row.id} {...row} />
          ))}
        </View>
      ))}
      {found.length === 0 && <Text style={styles.nothing}>{t("common.empty.noResults")}</Text>}
    </View>
  );
}

/**
 * A shortcut without a chord still gets its row, with a text saying that it is unassigned in place
 * of the keys.
 */
function Row({ id, labelKey, noteKey, chord }: ShortcutHelpRow) {
  const { t } = useTranslation();
  return (
    <View testID={`shortcut-help-row-${id}`} style={styles.row}>
      <View style={styles.texts}>
        <Text style={styles.label}>{t(labelKey)}</Text>
        {noteKey && <Text style={styles.muted}>{t(noteKey)}</Text>}
      </View>
      {chord ? <Shortcut chord={chord} /> : <Text style={styles.muted}>{t("settings.shortcuts.unassigned")}</Text>}
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  sections: { gap: spacing[6] },
  title: { paddingBottom: spacing[1], color: colors.foregroundMuted, ...text.captionStrong },
  row: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: spacing[4],
    minHeight: 36,
    paddingVertical: spacing[1],
  },
  texts: { flexShrink: 1 },
  label: { color: colors.foreground, ...text.body },
  muted: { color: colors.foregroundMuted, ...text.caption },
  nothing: { paddingVertical: spacing[6], color: colors.foregroundMuted, ...text.body, textAlign: "center" },
}));
