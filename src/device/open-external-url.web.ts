import { isHttpUrl } from "@/base/http-url";
import { getDesktopHost } from "./desktop-bridge";

/** Opens a web address outside the app; does nothing with any other. */
export async function openExternalUrl(url: string): Promise<void> {
  if (!isHttpUrl(url)) return;
  const opener = getDesktopHost()?.opener;
  if (opener?.openUrl) await opener.openUrl(url);
  else window.open(url, "_blank", "noopener,noreferrer");
}
