/*
 * Turns a host's status of a pull request and its timeline into the one object that the pane
 * shows, and words states and activity in English. mapPrPaneData leads: it derives the state, maps
 * the checks and lets the timeline through only when both speak of the same number. A check is
 * mapped first and given its key afterwards, because the key is built from mapped fields.
 */
import { mapCheckStatus } from "@/replica/checkout/check-summary";
import type { CheckoutPrCheck, CheckoutPrStatus } from "@/protocol/checkout-records";
import type { ForgeId } from "@/protocol/forge";
import { listFallbackChecks } from "../forge/fallback-checks";
import { parseClientForgeFacts, type ForgeFacts } from "../forge/forge-facts";
import type { PrPaneActivity, PrTimeline, PrTimelineEntry } from "./timeline";

export type PrState = "open" | "draft" | "merged" | "closed";

export interface PrPaneCheck {
  /** No two checks of a pull request have the same, though those of one run share whatever else names them. */
  key: string;
  provider: ForgeId;
  name: string;
  status: ReturnType<typeof mapCheckStatus>;
  traits?: readonly string[];
  /** The check's own page, or that of the pull request when it has none. */
  url: string;
  workflow?: string;
  timing?: string;
  /** By what the host finds its log. */
  detailRef?: { checkRunId?: number; workflowRunId?: number };
}

/** All that the pane shows of a pull request. */
export interface PrPaneData {
  forge: ForgeId;
  number: number;
  repoOwner?: string;
  repoName?: string;
  projectPath?: string;
  title: string;
  state: PrState;
  url: string;
  checks: PrPaneCheck[];
  forgeSpecific?: ForgeFacts;
  activity: readonly PrPaneActivity[];
  timeline: readonly PrTimelineEntry[];
}

/**
 * One array for all calls, so a pane without activity gets the same reference each time and
 * doesn't look changed. Nothing may be added to it, or every such pane would show it.
 */
const nothing: [] = [];

export function mapPrPaneData(
  status: CheckoutPrStatus | null,
  timeline: PrTimeline | null | undefined,
  forge: ForgeId,
): PrPaneData | null {
  // Covers a missing status as well as one without a number.
  if (status?.number === undefined) return null;
  const { number, url, title, repoOwner, repoName, projectPath } = status;
  const facts = parseClientForgeFacts(status.forgeSpecific);
  // After a change of branch, what is there may be about another one.
  const own = timeline?.prNumber === number ? timeline : null;
  // Empty strings are left out just like missing ones, so the optional fields are either filled or
  // absent.
  return {
    forge,
    number,
    ...(repoOwner && { repoOwner }),
    ...(repoName && { repoName }),
    ...(projectPath && { projectPath }),
    title,
    state: derivePrState(status),
    url,
    checks: mapChecks(status, forge),
    ...(facts && { forgeSpecific: facts }),
    activity: own?.activity ?? nothing,
    timeline: own?.entries ?? nothing,
  };
}

function derivePrState({ state, isMerged, isDraft }: CheckoutPrStatus): PrState {
  // The order matters: a host may say closed and isMerged at once, and a merged or closed one may
  // still be marked as a draft. A state that is neither open nor merged, such as locked, ends as
  // closed.
  if (isMerged || state === "merged") return "merged";
  if (state !== "open") return "closed";
  return isDraft ? "draft" : "open";
}

function mapChecks(status: CheckoutPrStatus, forge: ForgeId): PrPaneCheck[] {
  // Fallbacks stand in only when the host lists no checks; the two are not mixed.
  const found = status.checks.length > 0 ? status.checks : listFallbackChecks(status);
  const counts = new Map<string, number>();
  return found.map((wire) => {
    const check = mapCheck(wire, forge, status.url);
    const identity = getCheckIdentity(check);
    // Three checks of run 1 on GitHub get github:workflow-run:1, then the same with :2 and :3. The
    // suffix follows their order in the list, so a new order can move a key to another check.
    const count = (counts.get(identity) ?? 0) + 1;
    counts.set(identity, count);
    return { ...check, key: count === 1 ? identity : `${identity}:${count}` };
  });
}

function mapCheck(wire: CheckoutPrCheck, provider: ForgeId, prUrl: string): Omit<PrPaneCheck, "key"> {
  const { name, traits, workflow, duration, checkRunId, workflowRunId } = wire;
  const status = mapCheckStatus(wire.status);
  // An id of 0 counts as missing. With neither id, detailRef is left out below, and useAddToChat
  // then fetches no details.
  const detailRef = { ...(checkRunId && { checkRunId }), ...(workflowRunId && { workflowRunId }) };
  return {
    provider,
    name,
    status,
    ...(traits && { traits }),
    url: wire.url || prUrl,
    ...(workflow && { workflow }),
    ...(duration && { timing: status === "pending" ? `running ${duration}` : duration }),
    ...((checkRunId || workflowRunId) && { detailRef }),
  };
}

/**
 * Goes from the most exact name to the least: several checks may share a workflow run, so its id
 * is used only without a check run's. Name and URL serve when there is no id.
 */
function getCheckIdentity({ provider, name, url, detailRef }: Omit<PrPaneCheck, "key">): string {
  if (detailRef?.checkRunId) return `${provider}:check-run:${detailRef.checkRunId}`;
  if (detailRef?.workflowRunId) return `${provider}:workflow-run:${detailRef.workflowRunId}`;
  return `${provider}:${name}:${url}`;
}

// The words of forges stay as they are in every language.

const stateLabels: Record<PrState, string> = { open: "Open", draft: "Draft", merged: "Merged", closed: "Closed" };
export const getStateLabel = (state: PrState): string => stateLabels[state];

/**
 * A review that neither approves nor requests changes is worded as Reviewed.
 */
export function getActivityVerb(activity: PrPaneActivity): string {
  if (activity.kind === "comment") return "Commented";
  if (activity.reviewState === "approved") return "Approved";
  return activity.reviewState === "changes_requested" ? "Requested changes" : "Reviewed";
}
