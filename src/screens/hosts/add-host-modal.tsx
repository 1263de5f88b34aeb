/*
 * Puts the direct connection form into the shared dialog frame and supplies its texts, icon and
 * snap points. The form reports a saved host, and the frame handles cancelling and the busy state.
 */
import { useTranslation } from "react-i18next";
import { Link } from "@/ui/icons";
import { ConnectionFormModal, type AddHostFormProps } from "./connection-form-modal";
import { DirectConnectionForm } from "./direct-connection-form";

/** Adds a host by its address, once its daemon has answered there. */
export function AddHostModal({ onSaved, ...dialog }: AddHostFormProps) {
  const { t } = useTranslation();
  return (
    <ConnectionFormModal
      {...dialog}
      title={t("pairing.direct.title")}
      helper={t("pairing.direct.helper")}
      icon={Link}
      cancelLabel={t("pairing.direct.actions.cancel")}
      submitLabel={t("pairing.direct.actions.connect")}
      busyLabel={t("pairing.direct.actions.connecting")}
      snapPoints={["80%", "94%"]}
    >
      <DirectConnectionForm
        onSaved={(host) => {
          // The owner hears of the host first, then the dialog closes.
          onSaved?.(host);
          dialog.onClose();
        }}
      />
    </ConnectionFormModal>
  );
}
