import { BottomSheetScrollView, type BottomSheetScrollViewMethods } from "@gorhom/bottom-sheet";
import type { ReactNode } from "react";
import { Wrench } from "@/ui/icons";
import { useValueWhile } from "@/ui/use-value-while";
import { useFollowedRows } from "./follow-rows";
import { useToolCallSheetContextBridge } from "./tool-call-sheet";
import { ToolCallSheetHeader, ToolCallSheetModal } from "./tool-call-sheet-modal";

interface OverviewToolCallGroupSheetProps {
  visible: boolean;
  summary: string;
  /** The rows of the group's calls. */
  children: ReactNode;
  onClose: () => void;
}

/** A run's calls in a compact window, always at the newest one. */
export default function OverviewToolCallGroupSheet({
  visible,
  summary,
  children,
  onClose,
}: OverviewToolCallGroupSheetProps) {
  // A closed group has no rows: those that are seen go with the sheet.
  const rows = useValueWhile(visible, children);
  return (
    <ToolCallSheetModal
      visible={visible}
      onClose={onClose}
      contextBridge={useToolCallSheetContextBridge()}
      label={summary}
    >
      <ToolCallSheetHeader
        icon={Wrench}
        title={summary}
        titleLines={2}
        onClose={onClose}
        testID="tool-call-group-sheet"
      />
      <Rows>{rows}</Rows>
    </ToolCallSheetModal>
  );
}

function Rows({ children }: { children: ReactNode }) {
  return (
    <BottomSheetScrollView
      {...useFollowedRows<BottomSheetScrollViewMethods>(children)}
      style={fill}
      contentContainerStyle={inset}
    >
      {children}
    </BottomSheetScrollView>
  );
}

// The kit's own views know nothing of themed styles.
const fill = { flex: 1, minHeight: 0 };
const inset = { paddingHorizontal: 13, paddingVertical: 8 };
