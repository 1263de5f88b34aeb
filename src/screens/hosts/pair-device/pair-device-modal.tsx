/*
 * Puts the pairing section of one host into a sheet that its caller opens and closes; `onClose`
 * goes to the section as well, so that declining there dismisses the whole sheet.
 */
import { useTranslation } from "react-i18next";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { PairDeviceSection } from "./pair-device-section";

interface Props {
  serverId: string;
  visible: boolean;
  onClose: () => void;
}

export function PairDeviceModal({ serverId, visible, onClose }: Props) {
  return (
    <AdaptiveModalSheet
      header={{ title: useTranslation().t("settings.host.pairDevices.rowTitle") }}
      visible={visible}
      onClose={onClose}
      snapPoints={["72%", "92%"]}
      desktopMaxWidth={480}
    >
      <PairDeviceSection serverId={serverId} onClose={onClose} />
    </AdaptiveModalSheet>
  );
}
