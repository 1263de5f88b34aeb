/*
 * Asks for consent to turn on a host's relay before a pairing link is shown. It holds no state:
 * the mutation passed in as `relay` drives the button's text, its spinner and the error. There is
 * no view for success, because the mutation fetches the offer again and `PairDeviceSection` then
 * shows the link in place of this step.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { SECURITY_DOCS_URL } from "@/navigation/product-pages";
import { Alert } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";
import { ExternalLink } from "@/ui/controls/external-link";
import { Network, ShieldCheck } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

interface Props {
  /** The step that turns it on. */
  relay: { mutate: () => void; isPending: boolean; error: Error | null };
  /**
   * False where the host can't change its relay setting from here. The button to enable it then
   * gives way to a notice that an update is needed.
   */
  isConfigurable: boolean;
  /** Other devices reach the host without a relay, too. */
  isOpenToNetwork: boolean;
  /**
   * Called by the "not now" button, which leaves the relay as it is.
   */
  onClose: () => void;
}

/**
 * Declining is possible in each state, also while the relay is being turned on; closing doesn't
 * take back a request already sent.
 */
export function RelayConsent({ relay, isConfigurable, isOpenToNetwork, onClose }: Props) {
  const { t } = useTranslation();
  const { mutate, isPending, error } = relay;
  // Pending is checked before the error, so a running attempt reads as such. With no attempt
  // running, the button says "retry" after a failure and "enable" before the first try.
  const step = isPending ? "enablingRelay" : error ? "retry" : "enableRelay";
  // The error and the update notice stand above the buttons, independent of each other. The last
  // block depends on neither: it points to a direct connection wherever the daemon listens beyond
  // loopback, even if the relay stays off.
  return (
    <View style={styles.consent}>
      <View style={styles.explanation}>
        <View style={styles.badge}>
          <ThemedIcon icon={ShieldCheck} size={24} color={foreground} />
        </View>
        <Text role="heading" style={styles.title}>
          {t("pairing.device.enableTitle")}
        </Text>
        <Text style={styles.description}>{t("pairing.device.enableDescription")}</Text>
        <ExternalLink
          href={SECURITY_DOCS_URL}
          label={t("pairing.device.relayDocs")}
          accessibilityLabel={t("pairing.device.relayDocsAccessibility")}
        />
      </View>
      {error && <Alert variant="error" title={toErrorMessage(error)} />}
      {!isConfigurable && <Alert variant="warning" title={t("pairing.device.updateRequired")} />}
      <View style={styles.actions}>
        <Button style={styles.action} onPress={onClose}>
          {t("pairing.device.notNow")}
        </Button>
        {isConfigurable && (
          <Button variant="default" style={styles.action} loading={isPending} onPress={() => mutate()}>
            {t(`pairing.device.${step}`)}
          </Button>
        )}
      </View>
      {isOpenToNetwork && (
        <View style={styles.directly}>
          <ThemedIcon icon={Network} size={ICON_SIZE.sm} color={foregroundMuted} />
          <Text style={styles.hint}>{t("pairing.device.directConnectionHint")}</Text>
        </View>
      )}
    </View>
  );
}

/**
 * Both buttons share the row equally, and "not now" fills it when it stands alone. The hint's
 * `flex` makes its text wrap beside the icon instead of running past the edge.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing, text }) => ({
  consent: { gap: spacing[4] },
  explanation: { alignItems: "center", gap: spacing[2] },
  badge: {
    width: 48,
    height: 48,
    alignItems: "center",
    justifyContent: "center",
    marginBottom: spacing[1],
    borderRadius: borderRadius.full,
    backgroundColor: colors.surface2,
  },
  title: { color: colors.foreground, ...text.heading, textAlign: "center" },
  description: { color: colors.foregroundMuted, ...text.body, textAlign: "center" },
  actions: { flexDirection: "row", gap: spacing[3] },
  action: { flex: 1 },
  directly: {
    flexDirection: "row",
    gap: spacing[2],
    paddingTop: spacing[4],
    borderTopWidth: borderWidth[1],
    borderTopColor: colors.border,
  },
  hint: { flex: 1, color: colors.foregroundMuted, ...text.caption },
}));
