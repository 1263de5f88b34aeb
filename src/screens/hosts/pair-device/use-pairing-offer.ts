import { useMutation } from "@tanstack/react-query";
import { i18n } from "@/i18n/i18n";
import { isLoopbackHost } from "@/host-runtime/addresses/endpoint";
import { useDaemonConfig } from "@/host-runtime/daemon-config/use-daemon-config";
import { useHostQuery } from "@/host-runtime/use-host-query";
import { useHostRuntimeClient, useHostRuntimeConnectionStatus } from "@/host-runtime/use-host-runtime";
import { daemonPairingOfferQueryKey } from "@/replica/server-data/query-keys";
import { useFetchQuery } from "@/replica/server-data/use-server-data";
import { useHostFeature, useHostLacksFeature } from "@/session/host-features";
import { requireClient } from "@/session/require-client";

const FRESH_MS = 300_000;

/** Whether other devices reach a daemon that listens there. It may also listen at a file. */
function isOpenToNetwork(listen: string | null): boolean {
  const host = /^(.+):\d+$/.exec(listen ?? "")?.[1];
  return host !== undefined && !isLoopbackHost(host);
}

/** What a host offers to be reached through its relay, and the switch that turns the relay on. */
export function usePairingOffer(serverId: string) {
  const client = useHostRuntimeClient(serverId);
  const connectionStatus = useHostRuntimeConnectionStatus(serverId);
  const { patchConfig } = useDaemonConfig(serverId);
  const isOfferSupported = useHostFeature(serverId, "daemonStatusRpc");
  const isTooOld = useHostLacksFeature(serverId, "daemonStatusRpc");
  const hasRelayConfig = useHostFeature(serverId, "relayConfig");

  const offer = useHostQuery(serverId, {
    queryKey: daemonPairingOfferQueryKey(serverId),
    enabled: isOfferSupported,
    async queryFn() {
      const daemon = requireClient(serverId, i18n.t("workspace.terminal.hostDisconnected"));
      const [pairing, isOpen] = await Promise.all([
        daemon.getDaemonPairingOffer(),
        // Only a hint depends on it, so that one is left out where the host can't tell.
        daemon.getDaemonStatus().then(
          ({ listen }) => isOpenToNetwork(listen),
          () => false,
        ),
      ]);
      return { ...pairing, isOpenToNetwork: isOpen };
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
    /** The host has no offer to tell of. */
    isTooOld,
    isRelayConfigurable: isOfferSupported && hasRelayConfig,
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
