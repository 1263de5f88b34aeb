/*
 * Gathers what the row of a tool call shows from the call's raw data. Name, summary and error text
 * come from the display model; the icon, the file to open, the state of the details and the fate
 * of a plan are added to it. The caller passes in how an icon is found, so the same code can yield
 * icon names or components.
 */
import type { ToolCallDetail } from "@/protocol/tool-call-detail";
import { hasMeaningfulToolCallDetail, isPendingToolCallDetail } from "./meaningful-detail";
import { buildToolCallDisplayModel, type ToolCallDisplayModel } from "./tool-call-display-model";
import { extractToolCallFilePath } from "./tool-call-file-path";
import { isToolCallRunning, type ToolCallStatus } from "./tool-call-status";

export interface ToolCallPresentationInput<Icon> {
  toolName: string;
  status: ToolCallStatus;
  error: unknown;
  detail: ToolCallDetail | undefined;
  metadata?: Record<string, unknown>;
  cwd?: string;
  resolveIcon: (toolName: string, detail: ToolCallDetail | undefined) => Icon;
}

export type PlanOutcome = "canceled" | "rejected" | "approved" | "pending";

/** All that a call's row shows. */
export interface ToolCallPresentation<Icon> extends ToolCallDisplayModel {
  icon: Icon;
  /** The call runs and has yet to say what it does. */
  isLoadingDetails: boolean;
  hasDetails: boolean;
  /**
   * Also true while details are still awaited, so that a running call can be opened before it has
   * said anything.
   */
  canOpenDetails: boolean;
  openFilePath: string | null;
  isPlan: boolean;
  /** Of a plan only, and only when its fate is known. */
  planOutcome?: PlanOutcome;
}

const NOTHING_KNOWN: ToolCallDetail = { type: "unknown", input: null, output: null };

export function buildToolCallPresentation<Icon>({
  toolName,
  status,
  error,
  detail,
  metadata,
  cwd,
  resolveIcon,
}: ToolCallPresentationInput<Icon>): ToolCallPresentation<Icon> {
  const isLoadingDetails = isPendingToolCallDetail({ detail, status, error });
  const hasDetails = Boolean(error) || hasMeaningfulToolCallDetail(detail);
  // The display model gets "running" for a growing thought and an empty detail for a missing one,
  // while the icon, the file and the checks work on the detail as it came.
  return {
    ...buildToolCallDisplayModel({
      name: toolName,
      status: status === "executing" ? "running" : status,
      error,
      detail: detail ?? NOTHING_KNOWN,
      metadata,
      cwd,
    }),
    icon: resolveIcon(toolName, detail),
    isLoadingDetails,
    hasDetails,
    canOpenDetails: hasDetails || isLoadingDetails,
    openFilePath: extractToolCallFilePath(detail),
    isPlan: detail?.type === "plan",
    planOutcome: detail?.type === "plan" ? resolvePlanOutcome(status, metadata?.["approved"]) : undefined,
  };
}

function resolvePlanOutcome(status: ToolCallStatus, approved: unknown): PlanOutcome | undefined {
  if (status === "canceled") return "canceled";
  // Checked by type, as metadata may hold anything: a value that is not a boolean counts as no
  // answer.
  if (typeof approved === "boolean") return approved ? "approved" : "rejected";
  return isToolCallRunning(status) ? "pending" : undefined;
}
