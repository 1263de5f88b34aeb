/*
 * Draws the settings sheet for the provider that the store names, with the sheet's code behind a
 * dynamic import. After a close the ids stay in the store, so the sheet stays mounted with only
 * its visibility changed.
 */
import { Suspense } from "react";
import { OverlayLayerProvider } from "@/ui/overlays/overlay-layers";
import { lazySheet } from "@/ui/sheets/lazy-sheet";
import { useProviderSettingsStore } from "./provider-settings-store";

const { Sheet: ProviderSettingsSheet } = lazySheet(() => import("./provider-settings-sheet"));

/** Mounted once; the store opens it. */
export function ProviderSettingsHost() {
  const { serverId, provider, overlayParentLayer, visible, close } = useProviderSettingsStore();
  // Closing clears neither id, so this holds only until the first opening.
  if (!serverId || !provider) return null;
  // JSON keeps the two ids apart in the key: joined by a space, "a b" with "c" and "a" with "b c"
  // would be the same.
  return (
    <OverlayLayerProvider layer={overlayParentLayer}>
      <Suspense>
        <ProviderSettingsSheet
          // Another provider begins afresh.
          key={JSON.stringify([serverId, provider])}
          serverId={serverId}
          provider={provider}
          visible={visible}
          onClose={close}
        />
      </Suspense>
    </OverlayLayerProvider>
  );
}
