import { useEffect } from "react";
import { useInstalledPlugins } from "@/plugins/registry/use-installed-plugins";
import { useKeyboardShortcutsStore } from "@/ui/keyboard/use-keyboard-shortcuts-store";
import { latePart } from "@/ui/late-part";

const commands = latePart(async () => (await import("./plugin-commands")).PluginCommands);
const PluginCommands = commands.Part;

/** Has the command center offer what plugins can do. The code for it comes with the first plugin. */
export function PluginCommandCenterActions() {
  const isOpen = useKeyboardShortcutsStore((state) => state.commandCenterOpen);
  const hasPlugins = useInstalledPlugins().length > 0;
  useEffect(() => {
    if (hasPlugins) commands.fetch().catch(() => {}); // If that fails, the code is fetched again when it is drawn.
  }, [hasPlugins]);
  return isOpen && hasPlugins && <PluginCommands />;
}
