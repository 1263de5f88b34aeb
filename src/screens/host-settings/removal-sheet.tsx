import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button } from "@/ui/controls/button";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { useValueWhile } from "@/ui/use-value-while";

interface Props {
  visible: boolean;
  title: string;
  message: string;
  onClose: () => void;
  /** Sees to its failures by itself. The sheet can't be closed meanwhile. */
  onRemove: () => Promise<void>;
}

/** Asks before a host, or a way to it, leaves this device. */
export function RemovalSheet({ visible, title, message, onClose, onRemove }: Props) {
  const { t } = useTranslation();
  const [isRemoving, setRemoving] = useState(false);
  // They stay what they were while the sheet goes.
  const shownTitle = useValueWhile(visible, title);
  const shownMessage = useValueWhile(visible, message);
  const close = () => {
    if (!isRemoving) onClose();
  };
  async function remove() {
    setRemoving(true);
    await onRemove();
    setRemoving(false);
  }
  return (
    <AdaptiveModalSheet
      header={{ title: shownTitle }}
      visible={visible}
      onClose={close}
      isClosable={!isRemoving}
      desktopMaxWidth={440}
      footer={
        <View style={styles.buttons}>
          <Button style={styles.button} disabled={isRemoving} onPress={close}>
            {t("common.actions.cancel")}
          </Button>
          <Button variant="destructive" style={styles.button} disabled={isRemoving} onPress={() => void remove()}>
            {t("settings.host.connections.removeAction")}
          </Button>
        </View>
      }
    >
      <Text style={styles.message}>{shownMessage}</Text>
    </AdaptiveModalSheet>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  message: { color: colors.foregroundMuted, ...text.body },
  buttons: { flex: 1, flexDirection: "row", gap: spacing[3] },
  button: { flex: 1 },
}));
