import { useTranslation } from "react-i18next";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { DirectConnectionForm } from "./direct-connection-form";
import type { SavedHostInfo } from "./saved-host-info";
import { useOpenings } from "./use-openings";
import { useSingleAttempt } from "./use-single-attempt";

export interface AddHostFormProps {
  visible: boolean;
  onClose: () => void;
  /** Left out: as `onClose`. */
  onCancel?: (() => void) | undefined;
  onSaved?: ((host: SavedHostInfo) => void) | undefined;
}

/** Adds a host by its address, once its daemon has answered there. */
export function AddHostModal({ visible, onClose, onCancel = onClose, onSaved }: AddHostFormProps) {
  const { t } = useTranslation();
  const attempt = useSingleAttempt();
  return (
    <AdaptiveModalSheet
      header={{ title: t("pairing.direct.title") }}
      visible={visible}
      onClose={() => attempt.unlessBusy(onClose)}
      snapPoints={["80%", "94%"]}
    >
      <DirectConnectionForm
        key={useOpenings(visible)}
        attempt={attempt}
        onCancel={() => attempt.unlessBusy(onCancel)}
        onSaved={(host) => {
          onSaved?.(host);
          onClose();
        }}
      />
    </AdaptiveModalSheet>
  );
}
