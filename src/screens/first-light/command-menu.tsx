/*
 * A menu button that opens the command center by setting the shared flag in the keyboard shortcuts
 * store.
 */
import { useTranslation } from "react-i18next";
import { IconButton } from "@/ui/controls/icon-button";
import { Menu } from "@/ui/icons";
import { useKeyboardShortcutsStore } from "@/ui/keyboard/use-keyboard-shortcuts-store";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";

/** Opens the command center for whoever does not know its key. */
export function CommandMenu({ onRun }: { onRun?: () => void }) {
  const { t } = useTranslation();
  const setOpen = useKeyboardShortcutsStore((state) => state.setCommandCenterOpen);
  return (
    <IconButton
      icon={Menu}
      label={t("shell.commandCenter.actions")}
      shortcut={useShortcutKeys("toggle-command-center")}
      onPress={() => {
        // The caller's callback runs before the flag is set, so it can put away whatever holds the
        // button before the sheet appears.
        onRun?.();
        setOpen(true);
      }}
    />
  );
}
