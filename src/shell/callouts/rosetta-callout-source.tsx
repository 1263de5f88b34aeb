import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { getDesktopRuntimeInfo, type DesktopRuntimeInfo } from "@/device/desktop-updates";
import { openExternalUrl } from "@/device/open-external-url";
import { getSidebarCalloutStore } from "@/ui/callouts/sidebar-callout-store";
import { TriangleAlert } from "@/ui/icons";
import { useToast } from "@/ui/overlays/toast";
import { toErrorMessage } from "@/base/error-message";
import { resolveRosettaCalloutDescriptor } from "./rosetta-callout-descriptor";

/** Has the sidebar say when the desktop app is the build for another kind of processor. */
export function RosettaCalloutSource() {
  const { t } = useTranslation();
  const toast = useToast();
  const [info, setInfo] = useState<DesktopRuntimeInfo | null>(null);

  useEffect(() => {
    if (!isDesktopShellRuntime()) return;
    getDesktopRuntimeInfo().then(setInfo, (error: unknown) =>
      console.warn("[Desktop] Couldn't tell the app's build from the machine's", error),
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
            onPress: () =>
              void openExternalUrl(action.url).catch((error: unknown) => toast.error(toErrorMessage(error))),
          },
        ],
      });
  }, [info, t, toast]);
  return null;
}
