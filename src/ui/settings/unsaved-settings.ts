import { Port } from "@/base/port";
import { i18n } from "@/i18n/i18n";

/** Shows a message to the person. */
export const settingsNotice = new Port<(message: string) => void>();

/** For whoever keeps what the person chose and could not write it down. */
export function tellOfUnsavedSetting(): void {
  settingsNotice.current?.(i18n.t("settings.saveFailed"));
}
