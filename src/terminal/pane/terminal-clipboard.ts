import { getStringAsync } from "expo-clipboard";

/** Gives the text of the key that says why, when the clipboard may not be read. */
export async function pasteTerminalClipboard(
  paste: (text: string) => void,
): Promise<"pasteNeedsHttps" | "pasteRefused" | undefined> {
  let text: string;
  try {
    text = await getStringAsync();
  } catch (error) {
    const isMissing = error instanceof Error && "code" in error && error.code === "ERR_CLIPBOARD_UNAVAILABLE";
    return isMissing ? "pasteNeedsHttps" : "pasteRefused";
  }
  if (text) paste(text);
  return undefined;
}
