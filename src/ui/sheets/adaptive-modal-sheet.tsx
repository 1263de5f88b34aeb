import { Suspense, useState } from "react";
import { useIsCompactFormFactor } from "../use-compact-form-factor";
import { useEver } from "../use-ever";
import type { AdaptiveModalSheetProps } from "./adaptive-modal-sheet-props";
import { lazySheet } from "./lazy-sheet";
import { WideDialog } from "./wide-dialog";

const { Sheet: CompactSheet, useAhead } = lazySheet(() => import("./compact-sheet"));

/**
 * An open dialog stays a sheet or a card even if the window's width changes: a switch would lose what was typed in it.
 */
function useIsSheet(visible: boolean, isCompact: boolean): boolean {
  const [last, setLast] = useState({ visible, isSheet: isCompact });
  const isOpening = visible && !last.visible;
  const isSheet = isOpening ? isCompact : last.isSheet;
  if (visible !== last.visible) setLast({ visible, isSheet });
  return isSheet;
}

/** The app's dialog: a sheet from below in compact windows, a card in the middle of wide ones. */
export function AdaptiveModalSheet({ isClosable = true, ...sheet }: AdaptiveModalSheetProps) {
  const props = { ...sheet, isClosable, onClose: () => isClosable && sheet.onClose() };
  const isCompact = useIsCompactFormFactor();
  const isSheet = useIsSheet(props.visible, isCompact);
  useAhead(isCompact);
  const wasVisible = useEver(props.visible);

  if (!isSheet) return <WideDialog {...props} />;
  return (
    wasVisible && (
      <Suspense>
        <CompactSheet {...props} />
      </Suspense>
    )
  );
}
