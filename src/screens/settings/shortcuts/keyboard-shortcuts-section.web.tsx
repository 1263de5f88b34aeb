/*
 * Lists the actions that have key bindings, grouped in sections, and lets each be given other
 * keys. Saved overrides come from a store, while the keys being recorded live in the capture hook,
 * which holds one recording at a time. A row starts it with its binding id, key presses fill it,
 * and saving hands the steps to the store before the recording ends.
 */
import { useTranslation } from "react-i18next";
import { StyleSheet } from "react-native-unistyles";
import { Button } from "@/ui/controls/button";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import {
  buildKeyboardShortcutHelpSections,
  getBindingIdForAction,
  getDefaultKeysForAction,
  resolveShortcutKeysForAction,
} from "@/ui/shortcuts/shortcut-help";
import { useKeyboardShortcutOverrides } from "@/ui/shortcuts/use-keyboard-shortcut-overrides";
import { getShortcutPlatform } from "@/ui/shortcuts/use-shortcut-keys";
import { ShortcutRow } from "./shortcut-row";
import { useShortcutCapture } from "./use-shortcut-capture";

/** Every action that has keys, and how to give it others. Two actions may have the same ones: then the first counts. */
export function KeyboardShortcutsSection() {
  const { t } = useTranslation();
  const { overrides, setOverride, clearOverride, removeOverride, resetAll } = useKeyboardShortcutOverrides(
    (state) => state,
  );
  const { capture, start, cancel } = useShortcutCapture();
  const platform = getShortcutPlatform();
  // Empty sections are dropped before drawing, so that index 0 below is the first section on
  // screen and can carry the button that resets all.
  const sections = buildKeyboardShortcutHelpSections(platform).filter(({ rows }) => rows.length > 0);
  const hasOverrides = Object.keys(overrides).length > 0;

  // Joins the steps with spaces: Ctrl+K followed by Escape is passed on as "Ctrl+K Escape". The
  // capture is this render's value, so ending the recording right after loses nothing.
  function save() {
    if (capture) void setOverride(capture.bindingId, capture.combos.join(" "));
    cancel();
  }

  return sections.map(({ id: sectionId, titleKey, rows }, index) => (
    <SettingsSection
      key={sectionId}
      title={t(titleKey)}
      trailing={
        index === 0 &&
        hasOverrides && (
          <Button size="xs" variant="ghost" style={styles.resetAll} onPress={() => void resetAll()}>
            {t("settings.shortcuts.actions.resetAll")}
          </Button>
        )
      }
    >
      <SettingsCard>
        {rows.map(({ id, labelKey }) => {
          // Overrides and the capture go by binding id, not by action id. The ! relies on each
          // listed action having a binding on this platform.
          const bindingId = getBindingIdForAction(id, platform)!;
          return (
            <ShortcutRow
              key={id}
              label={t(labelKey)}
              chord={resolveShortcutKeysForAction(id, overrides, platform)}
              canReset={bindingId in overrides && getDefaultKeysForAction(id, platform) !== null}
              capture={capture?.bindingId === bindingId ? capture : null}
              onRebind={() => start(bindingId)}
              onDone={save}
              onCancel={cancel}
              onClear={() => void clearOverride(bindingId)}
              onReset={() => void removeOverride(bindingId)}
            />
          );
        })}
      </SettingsCard>
    </SettingsSection>
  ));
}

const styles = StyleSheet.create(({ spacing }) => ({
  // So that nothing moves below when it comes.
  resetAll: { marginVertical: -spacing[2] },
}));
