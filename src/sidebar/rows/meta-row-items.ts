import type { WorkspaceLabelDefinition } from "@/protocol/workspace-records";
import { selectCheckSummary, type CheckSummary } from "@/replica/checkout/check-summary";
import type { SidebarChecksDisplay, SidebarRowItems } from "@/ui/settings/sidebar-row-items";
import type { SidebarWorkspaceEntry } from "../model/workspace-entry";
import type { WorkspaceServiceSummary } from "./service-summary";

export type SidebarPrHint = NonNullable<SidebarWorkspaceEntry["prHint"]>;

export type WorkspaceMetaRowItem =
  | { kind: "branch" | "project"; name: string }
  | { kind: "host" }
  | { kind: "changeRequest"; hint: SidebarPrHint }
  | { kind: "checks"; summary: CheckSummary; hasLabel: boolean }
  | { kind: "services"; summary: WorkspaceServiceSummary }
  | { kind: "labels"; labels: readonly WorkspaceLabelDefinition[] };

interface Known {
  currentBranch: string | null;
  /** Only where the row stands outside of its project. */
  projectName: string | null;
  /** There are badges only where the person wants them and hosts have to be told apart. */
  hasHostBadge: boolean;
  prHint: SidebarPrHint | null;
  serviceSummary: WorkspaceServiceSummary | null;
  labels: readonly WorkspaceLabelDefinition[];
  visible: SidebarRowItems;
  checksDisplay: SidebarChecksDisplay;
}

/** What a row's second line shows, in this order. The checks have a setting of their own, besides the pull request's. */
export function selectMetaRowItems(known: Known): WorkspaceMetaRowItem[] {
  const { currentBranch, projectName, prHint, serviceSummary, labels, visible, checksDisplay } = known;
  const checks = checksDisplay === "none" ? null : selectCheckSummary(prHint);
  const items: (WorkspaceMetaRowItem | false | null | "")[] = [
    visible.branch && currentBranch && { kind: "branch", name: currentBranch },
    visible.project && projectName && { kind: "project", name: projectName },
    known.hasHostBadge && { kind: "host" },
    visible.changeRequest && prHint && { kind: "changeRequest", hint: prHint },
    checks && { kind: "checks", summary: checks, hasLabel: checksDisplay === "iconAndText" },
    visible.services && serviceSummary && { kind: "services", summary: serviceSummary },
    visible.labels && labels.length > 0 && { kind: "labels", labels },
  ];
  return items.filter((item) => typeof item === "object" && item !== null);
}
