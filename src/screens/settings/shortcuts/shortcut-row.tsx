/*
 * Draws one action of the shortcut settings: its name, and beside it either its present keys with
 * a menu or the recording of new ones. The row keeps no recording state of its own; the capture
 * passed by the parent decides which of the two is shown. Choosing to rebind calls the parent,
 * which sends a capture down, and the menu then gives way to the recorded steps with buttons to
 * finish or cancel. Key presses are not handled here.
 */
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button } from "@/ui/controls/button";
import { Ellipsis, Pencil, Undo2, X } from "@/ui/icons";
import type { ShortcutDisplayChord } from "@/ui/keyboard/format-shortcut";
import { Shortcut } from "@/ui/keyboard/shortcut";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem } from "@/ui/menu/dropdown-menu";
import { IconMenuTrigger } from "@/ui/menu/icon-menu-trigger";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { comboStringToShortcutKeys } from "@/ui/shortcuts/shortcut-combo";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { ShortcutCapture } from "./shortcut-capture";

interface MenuProps {
  label: string;
  /** Null without keys. */
  chord: ShortcutDisplayChord | null;
  /** The person has changed the keys, and there are some to go back to. */
  canReset: boolean;
  /**
   * Asks for a recording; the row changes its look only once the parent passes a capture.
   */
  onRebind: () => void;
  onClear: () => void;
  /**
   * Offered only with canReset, while onClear is offered whenever there are keys.
   */
  onReset: () => void;
}

interface ShortcutRowProps extends MenuProps {
  /** While the keys of this row are being recorded. */
  capture: ShortcutCapture | null;
  onDone: () => void;
  onCancel: () => void;
}

/**
 * What belongs to the recording is split off, and the rest goes to the menu as one object, so that
 * a new menu prop needs no change here.
 */
export function ShortcutRow({ capture, onDone, onCancel, ...menu }: ShortcutRowProps) {
  const { t } = useTranslation();
  const { label, chord } = menu;
  return (
    <View style={capture && styles.capturing}>
      <SettingsRow label={label}>
        <View style={styles.control}>
          {capture ? (
            <Recording capture={capture} onDone={onDone} onCancel={onCancel} />
          ) : (
            <>
              {chord ? (
                <Shortcut chord={chord} />
              ) : (
                <Text style={styles.muted}>{t("settings.shortcuts.unassigned")}</Text>
              )}
              <ShortcutActionsMenu {...menu} />
            </>
          )}
        </View>
      </SettingsRow>
    </View>
  );
}

/**
 * Mounted anew for each recording, so the effect without dependencies moves the focus once, at its
 * start. Done appears only when a step is complete: with nothing but held modifiers, or after
 * Backspace has taken the last step back, Cancel is the only button.
 */
function Recording({
  capture,
  onDone,
  onCancel,
}: { capture: ShortcutCapture } & Pick<ShortcutRowProps, "onDone" | "onCancel">) {
  const { t } = useTranslation();
  const cancelButton = useRef<HostInstance>(null);
  // The menu's button, which had the focus, has made way.
  useEffect(() => cancelButton.current?.focus(), []);
  return (
    <>
      <CapturedKeys {...capture} />
      {capture.combos.length > 0 && (
        <Button size="xs" variant="ghost" style={styles.button} onPress={onDone}>
          {t("settings.shortcuts.actions.done")}
        </Button>
      )}
      <Button ref={cancelButton} size="xs" variant="ghost" style={styles.button} onPress={onCancel}>
        {t("settings.shortcuts.actions.cancel")}
      </Button>
    </>
  );
}

function CapturedKeys({ combos, heldModifiers }: ShortcutCapture) {
  const { t } = useTranslation();
  // Held modifiers are shown as a last, unfinished step: with Ctrl+K recorded and Ctrl held, the
  // steps are Ctrl+K and Ctrl. They are for display only, since the parent saves the combos alone.
  const steps = heldModifiers ? [...combos, heldModifiers] : combos;
  // True at the start, and again when Backspace has removed the only step and no modifier is held.
  if (steps.length === 0) {
    return (
      <Text aria-live="polite" style={styles.muted}>
        {t("settings.shortcuts.capturePrompt")}
      </Text>
    );
  }
  return <Shortcut chord={steps.map(comboStringToShortcutKeys)} />;
}

/**
 * The type of X stands for that of the icons in general, as Pencil and Undo2 are passed too.
 */
const iconOf = (icon: typeof X) => <ThemedIcon icon={icon} size={ICON_SIZE.sm} color={foregroundMuted} />;

/**
 * The first entry is there in every state and only changes its name when there are no keys yet.
 * Clearing depends on the keys shown and resetting on canReset, independently, so an action
 * without keys can still offer the way back to its defaults.
 */
function ShortcutActionsMenu({ label, chord, canReset, onRebind, onClear, onReset }: MenuProps) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  return (
    <DropdownMenu>
      <IconMenuTrigger
        icon={Ellipsis}
        size="small"
        compact={isCompact}
        label={t("settings.shortcuts.actions.menu", { name: label })}
      />
      <DropdownMenuContent side="bottom" align="end" width={220}>
        <DropdownMenuItem leading={iconOf(Pencil)} onSelect={onRebind}>
          {t(chord ? "settings.shortcuts.actions.rebind" : "settings.shortcuts.actions.bind")}
        </DropdownMenuItem>
        {chord && (
          <DropdownMenuItem leading={iconOf(X)} onSelect={onClear}>
            {t("settings.shortcuts.actions.clear")}
          </DropdownMenuItem>
        )}
        {canReset && (
          <DropdownMenuItem leading={iconOf(Undo2)} onSelect={onReset}>
            {t("settings.shortcuts.actions.reset")}
          </DropdownMenuItem>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  capturing: { backgroundColor: colors.surface2 },
  control: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "center",
    alignContent: "center",
    gap: spacing[2],
    minHeight: { xs: 32, md: 20 },
  },
  // So that nothing moves below when they come.
  button: { marginVertical: -spacing[1] },
  muted: { color: colors.foregroundMuted, ...text.caption },
}));
