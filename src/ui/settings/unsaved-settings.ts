import { Port } from "@/base/port";
import { i18n } from "@/i18n/i18n";

/** Shows a message to the person. */
export const settingsNotice = new Port<(message: string) => void>();

/** To be called when a choice could not be stored, and holds only for now. */
export function tellOfUnsavedSetting(): void {
  settingsNotice.current?.(i18n.t("settings.saveFailed"));
}
