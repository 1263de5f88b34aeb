import { confirmDialog } from "@/device/confirm-dialog";
import { goToNewerPage, hasNewerPage } from "@/device/newer-page";
import { i18n } from "@/i18n/i18n";

/** Several pieces can be missing at once. That is one question. */
let offer: Promise<void> | undefined;

/**
 * For when a piece of the app does not come: after an update it may be gone, and only the newer page has it. The person
 * decides, since what they have typed in settings is in this page alone.
 */
export function offerNewerPage(): Promise<void> {
  return (offer ??= ask().finally(() => (offer = undefined)));
}

async function ask(): Promise<void> {
  if (!(await hasNewerPage())) return;
  const { t } = i18n;
  const isWanted = await confirmDialog({
    title: t("common.errors.newerPage"),
    message: t("common.errors.newerPageDescription"),
    confirmLabel: t("common.actions.reload"),
    cancelLabel: t("common.actions.cancel"),
  });
  if (isWanted) goToNewerPage();
}
