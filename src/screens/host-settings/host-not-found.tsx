import { useTranslation } from "react-i18next";
import { SettingsNotice } from "@/ui/settings-rows/settings-notice";

/** In place of a page whose host is not saved on this device, or not any more. */
export function HostNotFound() {
  return <SettingsNotice>{useTranslation().t("settings.host.notFound")}</SettingsNotice>;
}
