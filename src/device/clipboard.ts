import { setImageAsync, setStringAsync } from "expo-clipboard";

/** Rejects when the text did not get there. */
export async function copyText(text: string): Promise<void> {
  if (!(await setStringAsync(text))) throw new Error("The clipboard did not take the text.");
}

/** A PNG as a data address. */
export async function copyPicture(dataUrl: string): Promise<void> {
  await setImageAsync(dataUrl.slice(dataUrl.indexOf(",") + 1));
}
