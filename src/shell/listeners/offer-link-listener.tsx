import { getInitialURL } from "expo-linking";
import { router } from "expo-router";
import { useEffect } from "react";
import { isConnectionLink } from "@/host-runtime/addresses/is-connection-link";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { buildOpenProjectRoute } from "@/navigation/app-routes";
import { uncoverScreen } from "@/panels/panel-state/uncover-screen";
import { followLinks } from "./follow-links";

/** Kept while the app runs: its launch link is asked for again after a reload, when its host may have been removed. */
let handledLaunchUrl: string | undefined;

async function importLink(url: string): Promise<boolean> {
  if (!isConnectionLink(url)) return false;
  try {
    const { status } = await getHostRuntimeStore().importConnectionLink(url, "openProject");
    return status === "connected";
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
      if (!(await importLink(url)) || !isMounted) return;
      uncoverScreen();
      router.replace(buildOpenProjectRoute());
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
