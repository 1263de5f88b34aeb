import type { PluginButton, PluginButtonBehavior, PluginButtonMenuEntry } from "../records/buttons";

function check(holds: unknown, message: string): void {
  if (!holds) throw new Error(message);
}

function readTitle(title: unknown, name: string): string {
  const isText = typeof title === "string" || typeof title === "number";
  check(isText, `${name} has no title`);
  return String(title);
}

function readBehavior(behavior: PluginButtonBehavior | undefined, name: string): PluginButtonBehavior {
  if (!behavior?.kind) throw new Error(`${name} has no behavior`);
  if (behavior.kind !== "menu") return { ...behavior };
  check(Array.isArray(behavior.items), `The menu of ${name} has no items`);
  return { ...behavior, items: behavior.items.map(readMenuEntry) };
}

function readMenuEntry(entry: PluginButtonMenuEntry): PluginButtonMenuEntry {
  if (entry.kind === "separator") return { ...entry };
  const title = readTitle(entry.title, `The item ${entry.id}`);
  return { ...entry, title, behavior: readBehavior(entry.behavior, title) };
}

/**
 * The button as the plugin describes it now: a copy, since a plugin may change its own record later. Of one that can't
 * be drawn it makes a button that says why, in the place of the plugin's alone.
 */
export function readButton(button: PluginButton, pluginId: string): PluginButton {
  try {
    const title = readTitle(button.title, "A button");
    return { ...button, title, behavior: readBehavior(button.behavior, title) };
  } catch (error) {
    const { title, workspaceId, agentId } = Object(button) as Partial<PluginButton>;
    const FailingIcon = () => {
      throw error;
    };
    const behavior = { kind: "action" as const, onSelect() {} };
    return { title: typeof title === "string" ? title : pluginId, icon: FailingIcon, behavior, workspaceId, agentId };
  }
}
