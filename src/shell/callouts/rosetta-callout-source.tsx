import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { getDesktopRuntimeInfo, type DesktopRuntimeInfo } from "@/device/desktop-updates";
import { getIsDesktopShellMac } from "@/device/platform";
import { getSidebarCalloutStore } from "@/ui/callouts/sidebar-callout-store";
import { TriangleAlert } from "@/ui/icons";
import { useOpenExternalUrl } from "@/ui/overlays/use-open-external-url";
import { useStableEvent } from "@/ui/use-stable-event";
import { resolveRosettaCalloutDescriptor } from "./rosetta-callout-descriptor";

/** Has the sidebar say when a Mac runs the build for another kind of processor. */
export function RosettaCalloutSource() {
  const { t } = useTranslation();
  const openExternalUrl = useStableEvent(useOpenExternalUrl());
  const [info, setInfo] = useState<DesktopRuntimeInfo | null>(null);

  useEffect(() => {
    if (!getIsDesktopShellMac()) return;
    getDesktopRuntimeInfo().then(setInfo, (error: unknown) =>
      console.warn("[RosettaCallout] Failed to load desktop runtime info", error),
    );
  }, []);

  useEffect(() => {
    const descriptor = info && resolveRosettaCalloutDescriptor(info, t);
    if (!descriptor) return;
    const { action, ...callout } = descriptor;
    return getSidebarCalloutStore()
      .getState()
      .show({
        ...callout,
        icon: TriangleAlert,
        actions: [
          {
            label: action.label,
            variant: "primary",
            onPress: () => openExternalUrl(action.url),
          },
        ],
      });
  }, [info, t, openExternalUrl]);
  return null;
}
