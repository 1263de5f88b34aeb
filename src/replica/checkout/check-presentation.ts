// Forges have many words for how a check goes. Here is the one way in which the app tells it.

const CHECK_TRAIT_MANUAL = "manual";
const CHECK_TRAIT_ACTION_REQUIRED = "action_required";
const CHECK_TRAIT_WARNING = "warning";

/** How a check went, and what else there is to know of it. */
export interface ClassifiedCheck {
  status: string;
  /**
   * "manual": runs only when started by hand; "action_required": has to be started by hand; "warning": blocks nothing.
   */
  traits?: readonly string[] | undefined;
}

/** In the order in which counts are shown. Whatever else a check can be is not counted. */
export const COUNTED_CHECK_PRESENTATIONS = [
  "success",
  "failure",
  "warning",
  "actionRequired",
  "manual",
  "pending",
] as const;
type CountedCheckPresentation = (typeof COUNTED_CHECK_PRESENTATIONS)[number];
export type CheckPresentation = CountedCheckPresentation | "ignored";
export type CheckPresentationCounts = Record<CountedCheckPresentation, number>;

export function classifyCheck({ status, traits = [] }: ClassifiedCheck): CheckPresentation {
  if (traits.includes(CHECK_TRAIT_ACTION_REQUIRED)) return "actionRequired";
  if (traits.includes(CHECK_TRAIT_WARNING)) return "warning";
  if (traits.includes(CHECK_TRAIT_MANUAL)) return "manual";
  if (status === "success" || status === "failure") return status;
  return status === "skipped" || status === "cancelled" ? "ignored" : "pending";
}

export function countCheckPresentations(checks: readonly ClassifiedCheck[]): CheckPresentationCounts {
  const counts = { success: 0, failure: 0, warning: 0, actionRequired: 0, manual: 0, pending: 0 };
  for (const check of checks) {
    const presentation = classifyCheck(check);
    if (presentation !== "ignored") counts[presentation] += 1;
  }
  return counts;
}

export type CheckTone = "success" | "danger" | "warning" | "muted";

const tones: Record<CheckPresentation, CheckTone> = {
  success: "success",
  failure: "danger",
  warning: "warning",
  actionRequired: "warning",
  manual: "muted",
  pending: "warning",
  ignored: "muted",
};

export function getCheckPresentationTone(presentation: CheckPresentation): CheckTone {
  return tones[presentation];
}
