import { useMutation } from "@tanstack/react-query";
import { i18n } from "@/i18n/i18n";
import { useDaemonConfig } from "@/host-runtime/daemon-config/use-daemon-config";
import { useHostRuntimeClient, useHostRuntimeConnectionStatus } from "@/host-runtime/use-host-runtime";
import { daemonPairingOfferQueryKey } from "@/replica/server-data/query-keys";
import { useFetchQuery } from "@/replica/server-data/use-server-data";

const FRESH_MS = 300_000;

/** What a host offers to be reached through its relay, and the switch that turns the relay on. */
export function usePairingOffer(serverId: string) {
  const client = useHostRuntimeClient(serverId);
  const connectionStatus = useHostRuntimeConnectionStatus(serverId);
  const { patchConfig } = useDaemonConfig(serverId);
  const features = client?.getLastServerInfoMessage()?.features;
  const isOfferSupported = features?.daemonStatusRpc === true;

  const offer = useFetchQuery({
    queryKey: daemonPairingOfferQueryKey(serverId),
    enabled: isOfferSupported && client !== null && connectionStatus === "online",
    queryFn() {
      if (!client) throw new Error(i18n.t("workspace.terminal.hostDisconnected"));
      return client.getDaemonPairingOffer();
    },
    dataShape: "value",
    staleTimeMs: FRESH_MS,
    retry: 1,
  });

  const relay = useMutation({
    async mutationFn() {
      if (client?.getLastServerInfoMessage()?.features?.relayConfig !== true) {
        throw new Error(i18n.t("pairing.device.updateRequired"));
      }
      const config = await patchConfig({ relay: { enabled: true } });
      if (!config) throw new Error(i18n.t("workspace.terminal.hostDisconnected"));
      await offer.refetch();
    },
  });

  return {
    offer,
    relay,
    connectionStatus,
    /** Not known until the host has said what it can do. */
    isKnown: features !== undefined,
    isOfferSupported,
    isRelayConfigurable: isOfferSupported && features?.relayConfig === true,
  };
}

/** The code that leads another device to the link. */
export function usePairingQr(url: string) {
  return useFetchQuery({
    queryKey: ["daemon-pairing-offer-qr", url],
    enabled: url !== "",
    async queryFn() {
      const { toString } = await import("qrcode");
      return toString(url, { type: "svg", errorCorrectionLevel: "M", margin: 1, width: 480 });
    },
    dataShape: "value",
    staleTimeMs: FRESH_MS,
  });
}
