/*
 * Renders a sheet with one pressable row for each connection method that listConnectionMethods
 * gives, in its order. The method's key ties a row together: it selects the icon, the translated
 * texts and the callback to run. Nothing is remembered here, so the owner has to hide the sheet or
 * show the next step once a callback has run.
 */
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { foreground, ThemedIcon } from "@/ui/themed-icon";
import { connectionMethods, listConnectionMethods } from "./host-connection-method";

interface Props {
  visible: boolean;
  onClose: () => void;
  onDirectConnection: () => void;
  onRemoteSsh: () => void;
  onScanQr: () => void;
  onPasteLink: () => void;
}

/** Lists the ways to add a host. What follows a choice, closing included, is the owner's business. */
export function AddHostMethodModal({ visible, onClose, ...choices }: Props) {
  const { t } = useTranslation();
  // Keyed like the list, because a row finds its handler by its method. The order of the entries
  // has no effect on the order of the rows.
  const actions = {
    direct: choices.onDirectConnection,
    remoteSsh: choices.onRemoteSsh,
    scanQr: choices.onScanQr,
    pasteLink: choices.onPasteLink,
  };
  // The key is also part of the translation paths: "direct" reads
  // pairing.connectionMethods.direct.title and the description beside it. A new method therefore
  // needs both texts, an icon and an entry in actions.
  return (
    <AdaptiveModalSheet header={{ title: t("pairing.connectionMethods.title") }} visible={visible} onClose={onClose}>
      <View style={styles.methods}>
        {listConnectionMethods().map((method) => (
          <Pressable
            key={method}
            role="button"
            accessibilityLabel={t(`pairing.connectionMethods.${method}.title`)}
            onPress={actions[method]}
            style={({ hovered, pressed }) => [styles.method, (hovered || pressed) && styles.lit]}
          >
            <ThemedIcon icon={connectionMethods[method].icon} size={18} color={foreground} />
            <View style={styles.text}>
              <Text style={styles.title}>{t(`pairing.connectionMethods.${method}.title`)}</Text>
              <Text style={styles.description}>{t(`pairing.connectionMethods.${method}.description`)}</Text>
            </View>
          </Pressable>
        ))}
        <Text style={styles.description}>{t("pairing.connectionMethods.pluginsNote")}</Text>
      </View>
    </AdaptiveModalSheet>
  );
}

/**
 * A hovered or pressed row gets lit after method in its style array, so the background of lit
 * wins.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing, text }) => ({
  methods: { gap: spacing[3] },
  method: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[4],
    padding: spacing[4],
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    borderRadius: borderRadius.lg,
    backgroundColor: colors.surface1,
  },
  lit: { backgroundColor: colors.surface2 },
  text: { flex: 1, gap: spacing[1] },
  title: { color: colors.foreground, ...text.body },
  description: { color: colors.foregroundMuted, ...text.caption },
}));
