import { BottomSheetScrollView } from "@gorhom/bottom-sheet";
import type { ToolCallDetail } from "@/protocol/tool-call-detail";
import { ToolCallDetailsContent } from "./tool-call-details-content";
import type { ToolCallIcon } from "./tool-call-icon";
import { ToolCallSheetHeader, ToolCallSheetModal } from "./tool-call-sheet-modal";

/** A call as it was when it was opened. */
export interface ToolCallSheetData {
  toolName: string;
  displayName: string;
  summary?: string;
  detail?: ToolCallDetail;
  errorText?: string;
  icon: ToolCallIcon;
  showLoadingSkeleton: boolean;
}

interface ToolCallDetailsSheetProps {
  data: ToolCallSheetData;
  visible: boolean;
  onClose: () => void;
  onDismiss: () => void;
}

/** One call's details in a compact window. */
export default function ToolCallDetailsSheet({ data, visible, onClose, onDismiss }: ToolCallDetailsSheetProps) {
  const { toolName, displayName, detail, errorText, icon, showLoadingSkeleton } = data;
  return (
    <ToolCallSheetModal visible={visible} onClose={onClose} onDismiss={onDismiss} label={displayName}>
      <ToolCallSheetHeader icon={icon} title={displayName} titleLines={1} onClose={onClose} testID="tool-call-sheet" />
      <BottomSheetScrollView style={fill} contentContainerStyle={grow}>
        <ToolCallDetailsContent
          toolName={toolName}
          detail={detail}
          errorText={errorText}
          showLoadingSkeleton={showLoadingSkeleton}
          fillAvailableHeight
        />
      </BottomSheetScrollView>
    </ToolCallSheetModal>
  );
}

// The kit's own views know nothing of themed styles.
const fill = { flex: 1, minHeight: 0 };
const grow = { flexGrow: 1 };
