import { getStringAsync } from "expo-clipboard";

/** A clipboard that may not be read counts as empty. */
export async function pasteTerminalClipboard(paste: (text: string) => void): Promise<void> {
  const text = await getStringAsync().catch(() => "");
  if (text) paste(text);
}
