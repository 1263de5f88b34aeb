import { Suspense } from "react";
import { useIsCompactFormFactor } from "../use-compact-form-factor";
import { useEver } from "../use-ever";
import type { AdaptiveModalSheetProps } from "./adaptive-modal-sheet-props";
import { lazySheet } from "./lazy-sheet";
import { WideDialog } from "./wide-dialog";

const { Sheet: CompactSheet, useAhead } = lazySheet(() => import("./compact-sheet"));

/** The app's dialog: a sheet from below in compact windows, a card in the middle of wide ones. */
export function AdaptiveModalSheet({ isClosable = true, ...sheet }: AdaptiveModalSheetProps) {
  const props = { ...sheet, isClosable, onClose: () => isClosable && sheet.onClose() };
  const isCompact = useIsCompactFormFactor();
  useAhead(isCompact);
  const wasVisible = useEver(props.visible);

  if (!isCompact) return <WideDialog {...props} />;
  return (
    wasVisible && (
      <Suspense>
        <CompactSheet {...props} />
      </Suspense>
    )
  );
}
