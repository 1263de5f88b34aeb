import type { ReactNode } from "react";
import { usePanelInstanceAttributes } from "@/panels/panes/use-panel-instance-attributes";
import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import { usePanelDescriptor, type PanelDescriptor } from "@/panels/registry/panel-registry";
import type { WorkspacePlace } from "@/session/workspace-identity";
import type { WorkspaceTabKind } from "@/session/workspace-tabs/workspace-tab-target";

/** A tab as every list of tabs shows it. */
export interface WorkspaceTabPresentation extends PanelDescriptor {
  key: string;
  kind: WorkspaceTabKind;
  /** The tab holds changes that are not saved. */
  modified: boolean;
}

/** What a screen reader calls a tab. It begins with what is written there, so that it can also be called by that. */
export function nameTab({ label, tooltip, subtitle }: Pick<PanelDescriptor, "label" | "tooltip" | "subtitle">): string {
  const details = /\p{L}/u.test(tooltip) ? tooltip : subtitle; // A mere number, as of a pull request, says too little.
  const [short, long] = [label, details].map((text) => text.replace(/\s+/g, " ").trim()) as [string, string];
  return long.includes(short) ? long : `${short}, ${long}`;
}

interface Props extends WorkspacePlace {
  tab: Pick<WorkspacePaneTabDescriptor, "key" | "tabId" | "kind" | "target">;
  children: (presentation: WorkspaceTabPresentation) => ReactNode;
}

/** Tells how a tab looks now. Each kind follows other things, so a tab of another kind begins anew. */
export function WorkspaceTabPresentationResolver(props: Props) {
  return <Resolver key={`${props.tab.key}:${props.tab.kind}`} {...props} />;
}

function Resolver({ tab: { key, tabId, kind, target }, serverId, workspaceId, children }: Props) {
  const place = { serverId, workspaceId, tabId };
  const descriptor = usePanelDescriptor(target, place);
  const { modified } = usePanelInstanceAttributes(place);
  return children({ ...descriptor, key, kind, modified });
}
