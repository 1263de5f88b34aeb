/*
 * Decides which step of pairing a host is at: disconnected, loading, failed, relay off, or ready
 * with a link. `usePairingOffer` supplies the state, and the order of the checks in
 * `PairDeviceSection` matters, since several can hold at once.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { Alert } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";
import { RotateCw } from "@/ui/icons";
import { PairingOffer } from "./pairing-offer";
import { RelayConsent } from "./relay-consent";
import { usePairingOffer } from "./use-pairing-offer";

interface Props {
  serverId: string;
  onClose: () => void;
}

/** Shows the link to a host as a code and as text, for another device. Asks first where its relay is off. */
export function PairDeviceSection({ serverId, onClose }: Props) {
  const { t } = useTranslation();
  const { offer, relay, connectionStatus, isTooOld, isRelayConfigurable } = usePairingOffer(serverId);

  // A lost connection wins over everything else, even over an offer loaded earlier.
  if (connectionStatus === "offline" || connectionStatus === "error") {
    return <OfferLoadError message={t("workspace.terminal.hostDisconnected")} onRetry={offer.refetch} />;
  }
  // A host that is too old must be let past here: its query is never enabled, so it would get
  // neither data nor error and load forever.
  if (!isTooOld && !offer.data && !offer.error) return <Line>{t("pairing.device.loadingOffer")}</Line>;
  if (offer.error) return <OfferLoadError message={toErrorMessage(offer.error)} onRetry={offer.refetch} />;
  // Reached with data that says the relay is off, or with no data from a host that is too old. The
  // latter gets the consent step with an update notice in place of the button.
  if (!offer.data?.relayEnabled) {
    const isOpenToNetwork = offer.data?.isOpenToNetwork ?? false;
    return <RelayConsent {...{ relay, isOpenToNetwork, onClose }} isConfigurable={isRelayConfigurable} />;
  }
  // The relay can be on while the offer still has no link.
  return offer.data.url ? <PairingOffer url={offer.data.url} /> : <Line>{t("pairing.device.unavailable")}</Line>;
}

function Line({ children }: { children: string }) {
  return <Text style={styles.line}>{children}</Text>;
}

/**
 * Serves both a lost connection and a failed query; either way the retry fetches the offer again.
 */
function OfferLoadError({ message, onRetry }: { message: string; onRetry: () => Promise<unknown> }) {
  return (
    <View>
      <Alert variant="error" title={message}>
        <Button size="sm" variant="outline" leftIcon={RotateCw} onPress={() => void onRetry()}>
          {useTranslation().t("pairing.device.retry")}
        </Button>
      </Alert>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  line: { paddingVertical: spacing[8], color: colors.foregroundMuted, ...text.body, textAlign: "center" },
}));
