import { useEffect, useState, type ComponentType } from "react";
import { useInstalledPlugins } from "@/plugins/registry/use-installed-plugins";
import { useKeyboardShortcutsStore } from "@/ui/keyboard/use-keyboard-shortcuts-store";

/** Has the command center offer what plugins can do. The code for it comes with the first plugin. */
export function PluginCommandCenterActions() {
  const isOpen = useKeyboardShortcutsStore((state) => state.commandCenterOpen);
  const hasPlugins = useInstalledPlugins().length > 0;
  const [Commands, setCommands] = useState<ComponentType | null>(null);
  useEffect(() => {
    if (!hasPlugins) return;
    import("./plugin-commands").then(
      ({ PluginCommands }) => setCommands(() => PluginCommands),
      (error: unknown) => console.warn("[Plugins] Their commands could not be loaded", error),
    );
  }, [hasPlugins]);
  return isOpen && Commands && <Commands />;
}
