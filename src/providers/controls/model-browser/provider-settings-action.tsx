/*
 * Draws the button that opens a provider's settings through a shared store.
 */
import { use } from "react";
import { IconButton } from "@/ui/controls/icon-button";
import { Settings } from "@/ui/icons";
import { OverlayLayerContext } from "@/ui/overlays/overlay-layers";
import { useProviderSettingsStore } from "../../settings-sheet/provider-settings-store";

interface Props {
  serverId: string | null;
  provider: string;
  label: string;
}

/** Leads from a provider's models to its settings, which open above the picker. */
export function ProviderSettingsAction({ serverId, provider, label }: Props) {
  const open = useProviderSettingsStore((state) => state.open);
  // Read while rendering, as a press handler cannot read context, and passed along so that the
  // settings know which layer they open from.
  const overlayParentLayer = use(OverlayLayerContext);
  // Without a server the button is disabled; the check in `onPress` also narrows `serverId` to a
  // string.
  return (
    <IconButton
      icon={Settings}
      label={label}
      size="small"
      compact
      disabled={!serverId}
      onPress={() => serverId && open({ serverId, provider, overlayParentLayer })}
      testID={`selector-header-settings-${provider}`}
    />
  );
}
