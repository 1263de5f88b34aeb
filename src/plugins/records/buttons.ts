import type { ComponentType } from "react";
import type { PluginActionContext } from "./action-context";
import type { PluginButtonIcon, PluginButtonProps } from "./component-props";
import type { InstalledPlugin } from "./installed-plugin";

/** What pressing a button or a menu's item does. */
export type PluginButtonBehavior =
  | { kind: "action"; onSelect: (context: PluginActionContext) => unknown }
  | { kind: "popover"; Content: ComponentType<PluginButtonProps & { close: () => void }> }
  | { kind: "menu"; items: readonly PluginButtonMenuEntry[] };

export interface PluginButtonMenuItem {
  kind: "item";
  id: string;
  title: string;
  icon?: PluginButtonIcon;
  behavior: PluginButtonBehavior;
  disabled?: boolean;
  visible?: boolean;
}

export type PluginButtonMenuEntry = { kind: "separator"; id: string } | PluginButtonMenuItem;

/** A button as a plugin describes it. */
export interface PluginButton {
  /** Names it for screen readers, and wherever there is room for one text only. */
  title: string;
  label?: string;
  icon: PluginButtonIcon;
  disabled?: boolean;
  behavior: PluginButtonBehavior;
  /** Where it stands: with every workspace of the host unless one is named. */
  workspaceId?: string;
  /** For a pill: with every agent unless one is named. */
  agentId?: string;
}

export interface PluginButtonEntry {
  key: string;
  installation: InstalledPlugin;
  /** Above an agent's composer, or in a workspace's header. */
  placement: "composer" | "header";
  button: PluginButton;
  /** Goes on to the plugin's own components. */
  context: { workspaceId: string; agentId?: string };
  /** While its action runs. */
  pending: boolean;
  open: boolean;
}

/** Names the page of a menu's item. The path holds the ids that lead there; none stands for the button itself. */
export function buttonPageId({ key }: PluginButtonEntry, path: readonly string[]): string {
  return [key, ...path].join("/");
}
