import { isHttpUrl } from "@/base/http-url";
import { queryClient } from "@/base/query-client";
import { getDesktopHost, isDesktopShellRuntime } from "@/device/desktop-bridge";
import { openExternalUrl } from "@/device/open-external-url";
import { i18n } from "@/i18n/i18n";
import { appSettingsStore } from "@/ui/settings/app-settings";
import { DEFAULT_CLIENT_SETTINGS } from "@/ui/settings/client-settings";
import { updateSettings } from "@/ui/settings/use-app-settings";

/**
 * Asks where to open it, unless the person has said so for good. When the question is dismissed, the browser opens it.
 */
async function resolveBehavior(url: string): Promise<"in-app" | "external"> {
  const settings = await queryClient.fetchQuery(appSettingsStore.query).catch(() => DEFAULT_CLIENT_SETTINGS);
  const { serviceUrlBehavior } = settings;
  if (serviceUrlBehavior !== "ask") return serviceUrlBehavior;
  const { t } = i18n;
  const answer = await getDesktopHost()?.dialog?.askWithCheckbox?.(t("serviceUrl.message", { url }), {
    title: t("serviceUrl.title"),
    okLabel: t("serviceUrl.inRuvak"),
    cancelLabel: t("serviceUrl.externalBrowser"),
    checkboxLabel: t("serviceUrl.dontAskAgain"),
  });
  const behavior = answer?.confirmed ? "in-app" : "external";
  // The address opens also where the answer can't be kept.
  if (answer?.dontAskAgain) void updateSettings({ serviceUrlBehavior: behavior });
  return behavior;
}

interface Options {
  /** Opens the address in a tab of the workspace. */
  openInApp?: ((url: string) => void) | undefined;
}

/** Opens a service: outside the app or, in the desktop window, where the person wants it. Ignores all but web addresses. */
export async function openServiceUrl(url: string, { openInApp }: Options = {}): Promise<void> {
  if (!isHttpUrl(url)) return;
  if (openInApp && isDesktopShellRuntime() && (await resolveBehavior(url)) === "in-app") openInApp(url);
  else await openExternalUrl(url);
}
