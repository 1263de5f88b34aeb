import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { Link } from "@/ui/icons";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { ConnectionFormFooter } from "./connection-form-parts";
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
  const submit = useRef<() => void>(null);
  return (
    <AdaptiveModalSheet
      header={{ title: t("pairing.direct.title") }}
      visible={visible}
      onClose={() => attempt.unlessBusy(onClose)}
      snapPoints={["80%", "94%"]}
      footer={
        <ConnectionFormFooter
          attempt={attempt}
          submit={submit}
          icon={Link}
          cancelLabel={t("pairing.direct.actions.cancel")}
          submitLabel={t("pairing.direct.actions.connect")}
          busyLabel={t("pairing.direct.actions.connecting")}
          onCancel={onCancel}
        />
      }
    >
      <DirectConnectionForm
        key={useOpenings(visible)}
        attempt={attempt}
        submit={submit}
        onSaved={(host) => {
          onSaved?.(host);
          onClose();
        }}
      />
    </AdaptiveModalSheet>
  );
}
