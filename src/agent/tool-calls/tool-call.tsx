/*
 * Draws one tool call as a badge, or as a card if it is a plan. Raw input and output are first
 * made into a detail, from which the presentation is built; the badge, the details below it and
 * the sheet are fed from these. In a wide window a press unfolds the details below the row, in a
 * compact one it hands them to the shared sheet. Effects tell the owner whether details below the
 * row are in sight.
 */
import { memo, useEffect } from "react";
import { locateFrom } from "@/base/absolute-path";
import type { ToolCallDetail } from "@/protocol/tool-call-detail";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { PlanCard } from "../messages/plan-card";
import { useRememberedOpen } from "../row-memory";
import { ExpandableBadge } from "./expandable-badge";
import { ToolCallDetailsContent } from "./tool-call-details-content";
import { resolveToolCallIcon } from "./tool-call-icon";
import { buildToolCallPresentation } from "./tool-call-presentation";
import { useToolCallSheet } from "./tool-call-sheet";
import { isToolCallRunning, type ToolCallStatus } from "./tool-call-status";

export interface ToolCallProps {
  toolName: string;
  status: ToolCallStatus;
  detail?: ToolCallDetail;
  /** What went in and came out of a call that has no detail. */
  args?: unknown;
  result?: unknown;
  error?: unknown;
  /** The agent's working directory. */
  cwd?: string;
  metadata?: Record<string, unknown>;
  isLastInSequence?: boolean;
  disableOuterSpacing?: boolean;
  onOpenFilePath?: (path: string) => void;
  defaultExpanded?: boolean;
  /** Shows the details below the row in a compact window too. */
  forceInline?: boolean;
  /** Higher details below the row scroll. */
  maxDetailHeight?: number;
  onInlineDetailsExpandedChange?: (isExpanded: boolean) => void;
  onInlineDetailsHoverChange?: (isHovered: boolean) => void;
}

/** Owners may hand over new functions for these with every drawing: alone they redraw nothing. */
const REPORTS = new Set<string>(["onInlineDetailsExpandedChange", "onInlineDetailsHoverChange"]);

/**
 * Goes through the keys of both, so that a prop left out the second time counts as a change.
 * Values are compared by identity: an equal detail in a new object draws the row again. As new
 * report functions alone are passed over, the row goes on calling those from its last drawing.
 */
function areToolCallPropsEqual(before: ToolCallProps, after: ToolCallProps): boolean {
  const keys = new Set([...Object.keys(before), ...Object.keys(after)]) as Set<keyof ToolCallProps>;
  return [...keys].every((key) => REPORTS.has(key) || Object.is(before[key], after[key]));
}

/** One tool call, or one thought, of an agent. Needs a ToolCallSheetProvider around it. */
export const ToolCall = memo(function ToolCall({
  toolName,
  status,
  detail: knownDetail,
  args,
  result,
  error,
  cwd,
  metadata,
  isLastInSequence,
  disableOuterSpacing,
  onOpenFilePath,
  defaultExpanded = false,
  forceInline = false,
  maxDetailHeight = 400,
  onInlineDetailsExpandedChange,
  onInlineDetailsHoverChange,
}: ToolCallProps) {
  const { openToolCall } = useToolCallSheet();
  const isInline = !useIsCompactFormFactor() || forceInline;
  const [isOpen, setOpen] = useRememberedOpen(defaultExpanded);
  // Derived, not stored: a window that turns compact hides the details but leaves isOpen as it
  // was, so they return when it widens.
  const isExpanded = isInline && isOpen;

  useEffect(() => {
    // Details that close under the pointer may never tell that it left, so the hover is taken back
    // here.
    if (isInline && !isOpen) onInlineDetailsHoverChange?.(false);
  }, [isInline, isOpen, onInlineDetailsHoverChange]);
  useEffect(() => onInlineDetailsExpandedChange?.(isExpanded), [isExpanded, onInlineDetailsExpandedChange]);
  // Kept apart from the effect above, so that a mere change of isExpanded does not report false in
  // between. It reports when the row goes, and to the old function when a new one takes its place.
  useEffect(() => () => onInlineDetailsExpandedChange?.(false), [onInlineDetailsExpandedChange]);

  const hasRawDetail = args !== undefined || result !== undefined;
  // A given detail wins over args and result. Null fills in for the one that is missing: args of
  // "Hm" alone become the input "Hm" with the output null.
  const detail: ToolCallDetail | undefined =
    knownDetail ?? (hasRawDetail ? { type: "unknown", input: args ?? null, output: result ?? null } : undefined);
  const call = buildToolCallPresentation({
    toolName,
    status,
    error,
    detail,
    metadata,
    cwd,
    resolveIcon: resolveToolCallIcon,
  });
  // Returns only after the hooks, which have to run in the same order at every drawing.
  if (detail?.type === "plan")
    return (
      <PlanCard
        text={detail.text}
        outcome={call.planOutcome}
        disableOuterSpacing={disableOuterSpacing}
        testID="timeline-plan-card"
      />
    );

  const { displayName, summary, errorText, icon, canOpenDetails, isLoadingDetails, openFilePath } = call;
  const shown = { toolName, detail, errorText, showLoadingSkeleton: isLoadingDetails };
  // A command may have run in another folder than the agent's own.
  const folder = (detail?.type === "shell" && detail.cwd) || "";
  const toggle = () => (isInline ? setOpen(!isOpen) : openToolCall({ ...shown, displayName, summary, icon }));
  // With nothing to open, onToggle stays undefined and the row cannot be unfolded. A command's
  // file is located from the command's folder: "cat a.txt" run in /w/docs opens /w/docs/a.txt.
  return (
    <ExpandableBadge
      testID="tool-call-badge"
      label={displayName}
      secondaryLabel={summary}
      icon={icon}
      isLoading={isToolCallRunning(status)}
      isError={status === "failed"}
      isExpanded={isExpanded}
      onToggle={canOpenDetails ? toggle : undefined}
      renderDetails={
        canOpenDetails && isInline
          ? () => (
              <ToolCallDetailsContent
                {...shown}
                // A tool that runs may have told no more so far than what the row says.
                showLoadingSkeleton={isToolCallRunning(status)}
                isGrowing={status === "executing"}
                maxHeight={maxDetailHeight}
              />
            )
          : undefined
      }
      onOpenFile={
        openFilePath !== null && onOpenFilePath ? () => onOpenFilePath(locateFrom(folder, openFilePath)) : undefined
      }
      onDetailHoverChange={onInlineDetailsHoverChange}
      isLastInSequence={isLastInSequence}
      disableOuterSpacing={disableOuterSpacing}
    />
  );
}, areToolCallPropsEqual);
