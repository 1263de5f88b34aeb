import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { SheetButtons } from "@/ui/sheets/sheet-buttons";
import { useValueWhile } from "@/ui/use-value-while";

interface Props {
  visible: boolean;
  title: string;
  message: string;
  onClose: () => void;
  /** Shows its failures itself. The sheet can't be closed meanwhile. */
  onRemove: () => Promise<void>;
}

/** Asks before a host, or a way to it, leaves this device. */
export function RemovalSheet({ visible, title, message, onClose, onRemove }: Props) {
  const { t } = useTranslation();
  const [isRemoving, setRemoving] = useState(false);
  // Title and text stay the same while the sheet fades out.
  const shownTitle = useValueWhile(visible, title);
  const shownMessage = useValueWhile(visible, message);
  async function remove() {
    setRemoving(true);
    await onRemove();
    setRemoving(false);
  }
  return (
    <AdaptiveModalSheet
      header={{ title: shownTitle }}
      visible={visible}
      onClose={onClose}
      isClosable={!isRemoving}
      desktopMaxWidth={440}
      footer={
        <SheetButtons
          cancel={{ disabled: isRemoving, onPress: onClose }}
          variant="destructive"
          disabled={isRemoving}
          onPress={() => void remove()}
        >
          {t("settings.host.connections.removeAction")}
        </SheetButtons>
      }
    >
      <Text style={styles.message}>{shownMessage}</Text>
    </AdaptiveModalSheet>
  );
}

const styles = StyleSheet.create(({ colors, text }) => ({
  message: { color: colors.foregroundMuted, ...text.body },
}));
