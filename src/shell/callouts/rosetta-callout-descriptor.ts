import type { TFunction } from "i18next";
import type { DesktopRuntimeInfo } from "@/device/desktop-updates";
import { buildMacAppleSiliconDownloadUrl, DOWNLOAD_URL } from "@/navigation/product-pages";

/** What the sidebar says of an Intel build on a Mac with Apple silicon, or null anywhere else. It can't be put away. */
export function resolveRosettaCalloutDescriptor(info: DesktopRuntimeInfo, t: TFunction) {
  if (!info.runningUnderARM64Translation) return null;
  return {
    id: "desktop-rosetta-warning",
    priority: 300,
    title: t("desktop.rosetta.title"),
    paragraphs: [t("desktop.rosetta.runningIntel"), t("desktop.rosetta.highCpu")],
    variant: "error" as const,
    dismissible: false,
    action: {
      label: t("desktop.rosetta.download"),
      url: buildMacAppleSiliconDownloadUrl(info.appVersion) ?? DOWNLOAD_URL,
    },
    testID: "rosetta-callout",
  };
}
