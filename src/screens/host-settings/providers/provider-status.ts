/*
 * Turns a provider's status, its switch and its model count into a tone and a translated label for
 * display.
 */
import type { TFunction } from "i18next";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";

export interface ProviderStatus {
  tone: "muted" | "loading" | "danger" | "success" | "warning";
  label: string;
  /** Of the models that can be chosen; nothing where there is none to speak of. */
  modelCount?: number;
}

/**
 * The switch is asked first, so a disabled provider is muted even if it failed or is loading. A
 * ready one with 3 models gets modelCount 3; with 0 the key is left out altogether. Each status
 * without a case of its own reads as not installed.
 */
export function getProviderStatus(
  status: ProviderSnapshotEntry["status"],
  isEnabled: boolean,
  modelCount: number,
  t: TFunction,
): ProviderStatus {
  if (!isEnabled) return { tone: "muted", label: t("settings.providers.statuses.disabled") };
  switch (status) {
    case "loading":
      return { tone: "loading", label: t("settings.providers.statuses.loading") };
    case "error":
      return { tone: "danger", label: t("settings.providers.statuses.error") };
    case "ready":
      return {
        tone: "success",
        label: t("settings.providers.statuses.available"),
        ...(modelCount > 0 && { modelCount }),
      };
    default:
      return { tone: "warning", label: t("settings.providers.statuses.notInstalled") };
  }
}
