import { createContext, Suspense, use, useState, type ReactNode } from "react";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { lazySheet } from "@/ui/sheets/lazy-sheet";
import { useOpening } from "@/ui/sheets/use-opening";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { ToolCallSheetData } from "./tool-call-details-sheet";

interface ToolCallSheetOperations {
  /** Shows the call, in place of the one that is open. */
  openToolCall: (data: ToolCallSheetData) => void;
  closeToolCall: () => void;
}

const ToolCallSheetContext = createContext<ToolCallSheetOperations | null>(null);

const { Sheet: ToolCallDetailsSheet, useAhead } = lazySheet(() => import("./tool-call-details-sheet"));

/** Gives everything inside it one sheet for a tool call's details. */
export function ToolCallSheetProvider({ children }: { children: ReactNode }) {
  const [data, setData] = useState<ToolCallSheetData | null>(null);
  // It must not cover another conversation, to which a notification may have led.
  const isInSight = useRetainedPanelActive();
  if (data && !isInSight) setData(null);
  const { shown, visible, onDismiss } = useOpening(data);
  useAhead(useIsCompactFormFactor());
  const [operations] = useState<ToolCallSheetOperations>(() => ({
    openToolCall: setData,
    closeToolCall: () => setData(null),
  }));
  return (
    <ToolCallSheetContext value={operations}>
      {children}
      {shown && (
        <Suspense>
          <ToolCallDetailsSheet
            data={shown}
            visible={visible}
            onClose={operations.closeToolCall}
            onDismiss={onDismiss}
          />
        </Suspense>
      )}
    </ToolCallSheetContext>
  );
}

export function useToolCallSheet(): ToolCallSheetOperations {
  const operations = use(ToolCallSheetContext);
  if (!operations) throw new Error("useToolCallSheet must be used within a ToolCallSheetProvider");
  return operations;
}

/** For sheets that hold rows of tool calls: phones draw a sheet outside of its provider's tree. */
export function useToolCallSheetContextBridge(): (content: ReactNode) => ReactNode {
  const operations = useToolCallSheet();
  return (content) => <ToolCallSheetContext value={operations}>{content}</ToolCallSheetContext>;
}
