/*
 * Switches between the menu of connection methods and three form dialogs, of which at most one is
 * visible. The chosen form is the only state, and the owner decides through visible whether
 * anything shows. Scanning has no dialog here and leads to another route.
 */
import { router } from "expo-router";
import { useState } from "react";
import { buildPairScanRoute } from "@/navigation/app-routes";
import { AddHostMethodModal } from "./add-host-method-modal";
import { AddHostModal } from "./add-host-modal";
import { AddRemoteSshHostModal } from "./add-remote-ssh-host-modal";
import type { ConnectionMethod } from "./host-connection-method";
import { PairLinkModal } from "./pair-link-modal";
import type { SavedHostInfo } from "./saved-host-info";

interface Props {
  visible: boolean;
  onClose: () => void;
  onSaved: (host: SavedHostInfo) => void;
}

/** Leads from the menu of ways to connect to the form of the chosen one. */
export function AddHostFlow({ visible, onClose, onSaved }: Props) {
  // Null stands for the menu.
  const [form, setForm] = useState<Exclude<ConnectionMethod, "scanQr"> | null>(null);
  // Resets the choice as well as telling the owner, so that the next opening starts at the menu
  // and not at the last form.
  const close = () => {
    setForm(null);
    onClose();
  };
  const formProps = {
    onClose: close,
    // Cancelling a form goes back to the menu, whereas closing it ends the flow.
    onCancel: () => setForm(null),
    onSaved,
  };
  return (
    <>
      <AddHostMethodModal
        visible={visible && form === null}
        onClose={close}
        onDirectConnection={() => setForm("direct")}
        onRemoteSsh={() => setForm("remoteSsh")}
        onPasteLink={() => setForm("pasteLink")}
        onScanQr={() => {
          // Closes first, so that no sheet stays open over the scan page.
          close();
          router.push(buildPairScanRoute("settings"));
        }}
      />
      <AddHostModal visible={visible && form === "direct"} {...formProps} />
      <AddRemoteSshHostModal visible={visible && form === "remoteSsh"} {...formProps} />
      <PairLinkModal visible={visible && form === "pasteLink"} {...formProps} />
    </>
  );
}
