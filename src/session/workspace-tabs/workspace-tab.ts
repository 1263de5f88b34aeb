import { generateMessageId } from "../timeline/message-id.ts";
import type { WorkspaceTabTarget } from "./workspace-tab-target.ts";

export interface WorkspaceTab {
  /** Made from the tab's target, or an id of its own. */
  tabId: string;
  target: WorkspaceTabTarget;
  /** In milliseconds since the epoch. */
  createdAt: number;
  /** What the tab's panel wants to find again. Only the panel reads it. */
  state?: unknown;
}

export function createNewWorkspaceTab(): WorkspaceTab {
  return { tabId: `tab_${generateMessageId()}`, target: { kind: "new_tab" }, createdAt: Date.now() };
}
