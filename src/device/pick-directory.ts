import { getDesktopHost, type DesktopDialog } from "./desktop-bridge";

/** Shows the machine's own dialog. Null when it was put away. Fails outside the desktop shell. */
export async function pickDirectory(
  dialog: DesktopDialog | undefined = getDesktopHost()?.dialog,
): Promise<string | null> {
  if (!dialog?.open) throw new Error("Desktop dialog open() is unavailable in this environment.");
  const picked = await dialog.open({ directory: true, multiple: false, createDirectory: true });
  if (picked === null || typeof picked === "string") return picked;
  throw new Error("Unexpected directory picker response.");
}
