import { getInitialURL } from "expo-linking";
import { router } from "expo-router";
import { useEffect } from "react";
import { confirmDialog } from "@/device/confirm-dialog";
import { parseOfferConnectionUrl } from "@/host-runtime/addresses/pairing-link";
import { hostHasRelayKey } from "@/host-runtime/hosts/merge-host-connection";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { i18n } from "@/i18n/i18n";
import { buildOpenProjectRoute } from "@/navigation/app-routes";
import { followLinks } from "./follow-links";

/** Kept while the app runs: its launch link is asked for again after a reload, when its host may have been removed. */
let handledLaunchUrl: string | undefined;

const isConnectionLink = (url: string) => /#offer=|#connect=|^relay:\/\//.test(url);

/** Any page can open such a link, and a host that is added gets to run its plugins in the app. */
async function isWanted(url: string): Promise<boolean> {
  const { offer } = parseOfferConnectionUrl(url);
  const store = getHostRuntimeStore();
  await store.readSavedHosts();
  const offered = offer.serverId.trim();
  const saved = store.getHosts().find(({ serverId }) => serverId === offered);
  if (saved && hostHasRelayKey(saved, offer.daemonPublicKeyB64)) return true;
  const names = { host: saved?.label ?? offered, relay: offer.relay.endpoint };
  return confirmDialog({
    title: i18n.t("pairing.openedLink.title"),
    message: saved ? i18n.t("pairing.openedLink.changesHost", names) : i18n.t("pairing.openedLink.newHost", names),
    confirmLabel: i18n.t("pairing.openedLink.confirm"),
    cancelLabel: i18n.t("common.actions.cancel"),
  });
}

async function importLink(url: string): Promise<boolean> {
  if (!isConnectionLink(url)) return false;
  try {
    if (!(await isWanted(url))) return false;
    const result = await getHostRuntimeStore().importConnectionLink(url, "openProject", { isTrusted: true });
    return result.status === "connected";
  } catch (error) {
    console.warn("[OfferLinkListener] Pairing link failed", error);
    return false;
  }
}

/** Adds the host that a link from outside the app names. */
export function OfferLinkListener() {
  useEffect(() => {
    let isMounted = true;
    const handle = async (url: string) => {
      if ((await importLink(url)) && isMounted) router.replace(buildOpenProjectRoute());
    };
    getInitialURL().then(
      (url) => {
        if (!url || url === handledLaunchUrl) return;
        handledLaunchUrl = url;
        void handle(url);
      },
      () => {}, // then no link launched the app
    );
    const stop = followLinks((url) => void handle(url));
    return () => {
      isMounted = false;
      stop();
    };
  }, []);
  return null;
}
