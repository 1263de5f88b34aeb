/*
 * Makes a result something to press: it wraps the drawn content in a button of a given height,
 * highlights it while active, and names it for tests and screen readers. A press only hands the
 * result to `onSelect`; running it is left to the caller.
 */
import { memo } from "react";
import { Pressable } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { rowHighlightStyle } from "@/ui/row/row-highlight";
import { useActiveRow } from "@/ui/row/use-active-row";
import { ResultContent } from "./result-content";
import type { CommandCenterResult } from "./results";

interface Props {
  result: CommandCenterResult;
  /**
   * Must be the height from the projected row, or the offsets of the rows after it no longer hold.
   */
  height: number;
  /** Enter chooses it. */
  isActive: boolean;
  /**
   * Should keep its identity between renders, since a new function makes `memo` draw the row
   * again.
   */
  onSelect: (result: CommandCenterResult) => void;
}

function describe(result: CommandCenterResult) {
  if (result.kind === "file") {
    // `filter(Boolean)` drops an empty directory, so the label has no space at its end.
    const label = [result.title, result.subtitle].filter(Boolean).join(" ");
    return { testID: `command-center-file-row-${result.filePath}`, "aria-label": label };
  }
  // Workspaces, agents and actions add nothing here: only files and choices get a label of their
  // own.
  if (result.kind !== "contribution" || result.contribution.presentation.kind !== "choice") return {};
  const { testId, path, selected } = result.contribution.presentation;
  // A button on the web tells its state by `aria-pressed`; React Native knows `aria-selected`
  // instead.
  const state = isWeb ? { "aria-pressed": selected } : { "aria-selected": selected };
  return { testID: testId, "aria-label": path.join(" › "), ...state };
}

/** One thing to choose. The arrow keys lead here, not Tab. */
export const ResultRow = memo(function ResultRow({ result, height, isActive, onSelect }: Props) {
  // The list itself sees to it that the row is in sight.
  const row = useActiveRow(isActive, { isInSight: true });
  return (
    <Pressable
      ref={row}
      role="button"
      tabIndex={-1}
      {...describe(result)}
      onPress={() => onSelect(result)}
      style={({ pressed }) => [
        styles.row,
        { height },
        rowHighlightStyle({ pressed, active: isActive }, { hovers: true }),
      ]}
    >
      <ResultContent result={result} />
    </Pressable>
  );
});

const styles = StyleSheet.create(({ borderRadius, spacing }) => ({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[3],
    marginHorizontal: spacing[2],
    paddingHorizontal: spacing[2],
    borderRadius: borderRadius.md,
    _web: { outlineWidth: 0 },
  },
}));
