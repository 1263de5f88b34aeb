import type { ComponentType } from "react";
import type { PluginAttachmentSource } from "@/protocol/plugin-sdk";
import type { AgentTimelineItem } from "@/protocol/timeline-items";
import type { TextPhase } from "@/rich-text/reveal/text-reveal";
import type { PluginPanelLocation } from "@/session/workspace-tabs/plugin-panel-locations";
import type { PluginThemeContribution } from "@/ui/theme/plugin-themes";
import type { PluginActionContext } from "./action-context";
import type {
  PluginSettingsScreenProps,
  PluginSurfaceProps,
  PluginTimelineItemProps,
  PluginWorkspacePanelProps,
} from "./component-props";

// Checked when the plugin registers them. Ids are unique for each plugin and kind, and icons are names.

/** Fills a screen. */
export interface PluginSurface {
  id: string;
  Component: ComponentType<PluginSurfaceProps>;
}

export interface PluginSettingsScreen {
  id: string;
  title: string;
  icon: string;
  Component: ComponentType<PluginSettingsScreenProps>;
}

export interface PluginSidebarItem {
  id: string;
  title: string;
  icon: string;
  /** The id of the surface that it opens. */
  surface: string;
}

export interface PluginWorkspacePanel {
  id: string;
  title: string;
  icon: string;
  context: "workspace" | "agent";
  Component: ComponentType<PluginWorkspacePanelProps>;
  locations: readonly PluginPanelLocation[];
}

export interface PluginCommandCenterItem {
  id: string;
  title: string;
  icon: string;
  context: PluginActionContext["context"];
  onSelect: (context: PluginActionContext) => unknown;
  keywords?: readonly string[];
}

export interface PluginClientSlashCommand {
  name: string;
  description: string;
  argumentHint: string;
  context: "workspace" | "agent";
  /** `args` is what was typed behind the name. */
  onSubmit: (context: PluginActionContext & { args: string }) => unknown;
}

export const PLUGIN_TIMELINE_ITEM_TYPES = [
  "user_message",
  "assistant_message",
  "reasoning",
  "tool_call",
  "todo",
  "error",
  "compaction",
] as const satisfies readonly AgentTimelineItem["type"][];

/** Shows something of its plugin's own in place of items of one type. */
export interface PluginTimelineTransformer {
  id: string;
  query: { itemType: (typeof PLUGIN_TIMELINE_ITEM_TYPES)[number] };
  /** Gives nothing to leave the item alone. It comes from a plugin, so nothing is certain of what it gives. */
  transform: (offered: { item: AgentTimelineItem; phase: TextPhase }) => unknown;
}

/** Draws such items. The kind and the version together tell it from the plugin's others. */
export interface PluginTimelineRenderer {
  kind: string;
  version: number;
  schema: { safeParse: (data: unknown) => { success: true; data: unknown } | { success: false; error: unknown } };
  Component: ComponentType<PluginTimelineItemProps>;
}

/** Everything that a plugin brings into the app. Each change puts a new list in place of the old one. */
export interface PluginContributions {
  surfaces: readonly PluginSurface[];
  settingsScreens: readonly PluginSettingsScreen[];
  sidebarItems: readonly PluginSidebarItem[];
  workspacePanels: readonly PluginWorkspacePanel[];
  commandCenterItems: readonly PluginCommandCenterItem[];
  clientSlashCommands: readonly PluginClientSlashCommand[];
  attachmentSources: readonly PluginAttachmentSource[];
  themes: readonly PluginThemeContribution[];
  timelineTransformers: readonly PluginTimelineTransformer[];
  timelineRenderers: readonly PluginTimelineRenderer[];
}

export function createPluginContributions(): PluginContributions {
  return {
    surfaces: [],
    settingsScreens: [],
    sidebarItems: [],
    workspacePanels: [],
    commandCenterItems: [],
    clientSlashCommands: [],
    attachmentSources: [],
    themes: [],
    timelineTransformers: [],
    timelineRenderers: [],
  };
}
