/*
 * Turns the state of the updater into one translated line. The version and the time are formatted
 * first, each an empty string when there is none, and the status then picks the translation that
 * has room for what is known. The translator and both formatters are passed in, so the function
 * itself keeps no state.
 */
import type { TFunction } from "i18next";
import type { DesktopAppUpdaterSnapshot } from "./desktop-app-updater";

interface StatusTextOptions extends Pick<
  DesktopAppUpdaterSnapshot,
  "status" | "availableUpdate" | "installMessage" | "lastCheckedAt"
> {
  t: TFunction;
  formatVersion: (version: string) => string;
  formatLastCheckedAt: (milliseconds: number) => string;
}

/** How it stands with updates, in one line. */
export function formatStatusText(options: StatusTextOptions): string {
  const { t, status, availableUpdate, installMessage, lastCheckedAt, formatVersion, formatLastCheckedAt } = options;
  const latest = availableUpdate?.latestVersion;
  const version = latest ? formatVersion(latest) : "";
  // Compared with null, so that a time of 0 would still be formatted.
  const time = lastCheckedAt === null ? "" : formatLastCheckedAt(lastCheckedAt);
  switch (status) {
    case "checking":
      return t("desktop.updates.status.checking");
    case "installing":
      return t("desktop.updates.status.installing");
    case "up-to-date":
      return time
        ? t("desktop.updates.status.upToDateWithLastChecked", { time })
        : t("desktop.updates.status.upToDate");
    case "pending":
    case "available":
      // The status is part of the key: "pending" with a version but no time asks for
      // `desktop.updates.status.pendingWithVersion`. Both statuses therefore need all four
      // variants among the translations.
      if (version && time) return t(`desktop.updates.status.${status}WithVersionAndLastChecked`, { version, time });
      if (version) return t(`desktop.updates.status.${status}WithVersion`, { version });
      if (time) return t(`desktop.updates.status.${status}WithLastChecked`, { time });
      return t(`desktop.updates.status.${status}`);
    case "installed":
      // Only null falls back to the general text.
      return installMessage ?? t("desktop.updates.status.installed");
    case "error":
      return t("desktop.updates.status.failed");
    case "idle":
      return t("desktop.updates.status.idle");
  }
}
