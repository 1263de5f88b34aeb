/*
 * Offers a button that clears the site data of the app's browser tabs, after a confirmation. The
 * press goes through a single-attempt guard to the dialog, then to the desktop bridge with the ids
 * of the known browsers, and ends in a toast. Errors on the way, including a missing bridge, end
 * in the same error toast.
 */
import { useTranslation } from "react-i18next";
import { confirmDialog } from "@/device/confirm-dialog";
import { getDesktopHost } from "@/device/desktop-bridge";
import { Button } from "@/ui/controls/button";
import { useToast } from "@/ui/overlays/toast";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { useSingleAttempt } from "@/ui/use-single-attempt";
import { getBrowserStore } from "@/workspace/browser/browser-store";

/**
 * Throws instead of returning quietly when the bridge is absent, because the caller would
 * otherwise report success.
 */
async function clearProfile(): Promise<void> {
  const browser = getDesktopHost()?.browser;
  if (!browser?.clearProfile) throw new Error("Electron browser profile bridge is unavailable");
  const store = getBrowserStore();
  // Until its record has been read, the store knows of no browser.
  await store.kept.ready;
  // The ids are taken after the wait; read earlier, browsers from a former run could be left out.
  // With no browsers the bridge is still called, with an empty list.
  await browser.clearProfile(Object.keys(store.getState().browsersById));
}

/** What sites have left on this machine that were opened in workspaces' tabs. */
export function BrowserDataSection() {
  const { t } = useTranslation();
  const { isClearing, clear } = useClearBrowserData();
  return (
    <SettingsSection title={t("settings.general.browserData.title")}>
      <SettingsCard>
        <SettingsRow
          label={t("settings.general.browserData.siteData")}
          hint={t("settings.general.browserData.description")}
        >
          <Button size="sm" variant="outline" loading={isClearing} onPress={() => void clear()}>
            {t(isClearing ? "settings.general.browserData.clearing" : "settings.general.browserData.clear")}
          </Button>
        </SettingsRow>
      </SettingsCard>
    </SettingsSection>
  );
}

/**
 * The whole attempt, question included, runs inside run, so the button shows as loading while the
 * dialog is still open.
 */
function useClearBrowserData() {
  const { t } = useTranslation();
  const toast = useToast();
  const { isBusy, run } = useSingleAttempt();

  async function clear() {
    try {
      const isSure = await confirmDialog({
        title: t("settings.general.browserData.confirmTitle"),
        message: t("settings.general.browserData.confirmMessage"),
        confirmLabel: t("settings.general.browserData.clear"),
        cancelLabel: t("common.actions.cancel"),
        destructive: true,
      });
      // A refusal falls through without a toast, and the attempt simply ends.
      if (isSure) {
        await clearProfile();
        toast.show(t("settings.general.browserData.success"), { variant: "success" });
      }
    } catch {
      toast.error(t("settings.general.browserData.error"));
    }
  }
  return { isClearing: isBusy, clear: () => run(clear) };
}
