import type { TFunction } from "i18next";
import { normalizeVersionForComparison } from "@/base/version-text";
import type { DesktopAppUpdaterSnapshot } from "@/chrome/app-updates/desktop-app-updater";

type UpdateCalloutBody =
  | { kind: "installing" }
  | { kind: "error"; message: string }
  | { kind: "available"; versionLabel: string | null };

export interface UpdateCalloutAction {
  role: "changelog" | "install" | "retry";
  label: string;
  variant?: "primary";
  disabled?: boolean;
}

type UpdateCalloutInput = Pick<
  DesktopAppUpdaterSnapshot,
  "status" | "isInstalling" | "availableUpdate" | "errorMessage"
> & { isDesktopApp: boolean; t: TFunction };

/** What the sidebar says of an update of the app, or null when there is nothing to say. */
export function resolveUpdateCalloutDescriptor(input: UpdateCalloutInput) {
  const { isDesktopApp, status, isInstalling, availableUpdate, errorMessage, t } = input;
  if (!isDesktopApp || !["available", "installing", "error"].includes(status)) return null;
  const latestVersion = availableUpdate?.latestVersion ?? null;
  const isError = status === "error";

  function describe(): { title: string; body: UpdateCalloutBody } {
    if (isInstalling) return { title: t("desktop.updates.callout.installingTitle"), body: { kind: "installing" } };
    if (isError) {
      const message = errorMessage ?? t("desktop.updates.callout.genericError");
      return { title: t("desktop.updates.callout.failedTitle"), body: { kind: "error", message } };
    }
    const number = normalizeVersionForComparison(latestVersion);
    const versionLabel = number && `v${number}`;
    return { title: t("desktop.updates.callout.availableTitle"), body: { kind: "available", versionLabel } };
  }

  const changelog: UpdateCalloutAction = { role: "changelog", label: t("desktop.updates.callout.whatsNew") };
  const retry: UpdateCalloutAction = { role: "retry", label: t("common.actions.retry"), variant: "primary" };
  const install: UpdateCalloutAction = {
    role: "install",
    label: isInstalling
      ? t("desktop.updates.callout.installingAction")
      : t("desktop.updates.callout.installAndRestart"),
    variant: "primary",
    disabled: isInstalling,
  };
  return {
    id: "desktop-update",
    /** A notice that was put away comes back with another version or another outcome. */
    dismissalKey: `desktop-update:${status}:${latestVersion ?? "unknown"}`,
    priority: 200,
    ...describe(),
    showGiftIcon: !isInstalling && !isError,
    variant: isError ? ("error" as const) : ("default" as const),
    actions: [changelog, isError ? retry : install],
    testID: "update-callout",
  };
}

/** The callout's text, a paragraph each. */
export function describeUpdateCalloutBody(body: UpdateCalloutBody, t: TFunction): string[] {
  if (body.kind === "installing") return [t("desktop.updates.callout.installingDescription")];
  if (body.kind === "error") return [body.message];
  const { versionLabel } = body;
  return [
    versionLabel
      ? t("desktop.updates.callout.versionReady", { version: versionLabel })
      : t("desktop.updates.callout.newVersionReady"),
    t("desktop.updates.callout.restartWarning"),
  ];
}
