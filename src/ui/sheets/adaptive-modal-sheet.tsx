import { Suspense, useState } from "react";
import { useIsCompactFormFactor } from "../use-compact-form-factor";
import { useEver } from "../use-ever";
import type { AdaptiveModalSheetProps } from "./adaptive-modal-sheet-props";
import { lazySheet } from "./lazy-sheet";
import { WideDialog } from "./wide-dialog";

const { Sheet: CompactSheet, useAhead } = lazySheet(() => import("./compact-sheet"));

/** An open sheet stays one when a phone is turned on its side: with it would go what was typed there. */
function useIsSheet(visible: boolean): boolean {
  const isCompact = useIsCompactFormFactor();
  const [last, setLast] = useState({ visible, isSheet: isCompact });
  const isOpening = visible && !last.visible;
  const isSheet = isCompact || (last.isSheet && !isOpening);
  if (visible !== last.visible || isSheet !== last.isSheet) setLast({ visible, isSheet });
  return isSheet;
}

/** The app's dialog: a sheet from below in compact windows, a card in the middle of wide ones. */
export function AdaptiveModalSheet({ isClosable = true, ...sheet }: AdaptiveModalSheetProps) {
  const props = { ...sheet, isClosable, onClose: () => isClosable && sheet.onClose() };
  const isSheet = useIsSheet(props.visible);
  useAhead(isSheet);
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
