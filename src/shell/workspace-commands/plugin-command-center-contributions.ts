/*
 * Turns the items that installed plugins declare into command center entries, and runs a chosen
 * item with a context that fits its kind. Items that need a workspace or an agent which is absent
 * are left out while the list is built. When an entry is chosen, it borrows a runtime through the
 * input's `run`, builds the context from that runtime and the ids captured with the input, and
 * hands it to the item's own handler. Separately, a workspace layout can be searched for the agent
 * that its focused tab belongs to.
 */
import type { PluginActionContext } from "@/plugins/records/action-context";
import type { PluginCommandCenterItem } from "@/plugins/records/contributions";
import type { InstalledPlugin } from "@/plugins/records/installed-plugin";
import { resolvePluginIcon } from "@/plugins/icons/plugin-icon";
import {
  createPluginAgentActionContext,
  createPluginCapabilities,
  createPluginWorkspaceActionContext,
} from "@/plugins/runtime/action-contexts";
import type { PluginClientStateSource } from "@/plugins/runtime/client-state-source";
import type { PluginSurfaceRuntime } from "@/plugins/runtime/surface-runtime";
import type { PluginNavigation } from "@/plugins/runtime/plugin-navigation";
import { findPaneById, findTab, type WorkspaceLayout } from "@/session/workspace-layout/layout";
import { getCommandCenterIcon } from "@/ui/commands/command-center-icon";
import type { CommandCenterContribution } from "@/ui/commands/command-center-registry";

interface PluginCommandCenterInput {
  plugins: readonly InstalledPlugin[];
  /** Gives the plugin a runtime for as long as the action takes. */
  run: (plugin: InstalledPlugin, action: (runtime: PluginSurfaceRuntime) => unknown) => Promise<void>;
  state: PluginClientStateSource;
  workspaceId: string | null;
  /** The agent in use, if it works in that workspace. */
  agentId: string | null;
  navigation: PluginNavigation;
  reportError: (error: unknown) => void;
}

/** A section for each plugin, with its items in its own order. */
export function buildPluginCommandCenterContributions(input: PluginCommandCenterInput): CommandCenterContribution[] {
  return input.plugins.flatMap((plugin) =>
    plugin.commandCenterItems.flatMap((item, rank): CommandCenterContribution[] => {
      // The rank is the place in the plugin's full list, so when the first of three items is left
      // out, the others keep ranks 1 and 2.
      if (!isOffered(item, input)) return [];
      return [
        {
          id: `${plugin.id}:${item.id}`,
          group: `plugin:${plugin.id}`,
          groupRank: 5,
          rank,
          keywords: item.keywords ?? [],
          visibility: "always",
          presentation: {
            kind: "action",
            title: item.title,
            sectionTitle: plugin.id,
            icon: getCommandCenterIcon(resolvePluginIcon(item.icon)),
          },
          // The entry returns at once, and a rejection of the promise from `input.run` ends in
          // `reportError`.
          run: () => void input.run(plugin, (runtime) => select(plugin, item, runtime, input)).catch(input.reportError),
        },
      ];
    }),
  );
}

/**
 * Without a workspace only "global" items pass, even if an agent id is given. With a workspace but
 * no agent, "workspace" items pass too.
 */
function isOffered({ context }: PluginCommandCenterItem, { workspaceId, agentId }: PluginCommandCenterInput): boolean {
  return context === "global" || (workspaceId !== null && (context === "workspace" || agentId !== null));
}

/** Does nothing when the workspace or the agent has gone meanwhile. */
function select(
  plugin: InstalledPlugin,
  { context: kind, onSelect }: PluginCommandCenterItem,
  runtime: PluginSurfaceRuntime,
  { state, navigation, workspaceId, agentId }: PluginCommandCenterInput,
): unknown {
  // A global item can get here without a workspace, but its branch does not use `place`. For the
  // other kinds `isOffered` has already ruled out the null ids.
  const place = { plugin, runtime, navigation, state, workspaceId: workspaceId ?? "" };
  let context: PluginActionContext | null;
  if (kind === "global") context = { context: kind, ...createPluginCapabilities(plugin, runtime, navigation) };
  else if (kind === "workspace") context = createPluginWorkspaceActionContext(place);
  else context = createPluginAgentActionContext({ ...place, agentId: agentId ?? "" });
  return context && onSelect(context);
}

/** The agent that the tab in use is about. */
export function getFocusedAgentId(layout: WorkspaceLayout | null): string | null {
  // A missing layout, pane or focused tab ends in null here instead of an error.
  const tabId = layout && findPaneById(layout.root, layout.focusedPaneId)?.focusedTabId;
  const target = tabId ? findTab(layout.root, tabId)?.target : undefined;
  // A plugin's tab counts as well, but only when it was opened in the context of an agent.
  if (target?.kind === "agent") return target.agentId;
  return target?.kind === "plugin" && target.context === "agent" ? target.agentId : null;
}
