import { File, Paths } from "expo-file-system";
import { Platform } from "react-native";
import { createSerialQueue } from "@/base/serial-queue";
import { findFreeFileName, sanitizeDownloadFileName, splitFileName } from "./download-names";
import type { DownloadedFile, FileDownload } from "./file-download";

/** Of files that are being written, which may not be there yet. */
const namesInUse = new Set<string>();
/** The system shows one share sheet at a time, and refuses the next. */
const shareInTurn = createSerialQueue();

/** A new file in the app's cache, under a name that no other download uses. */
export function resolveDownloadTargetFile(fileName: string): File {
  const folder = Paths.cache;
  const name = findFreeFileName(
    sanitizeDownloadFileName(fileName),
    (each) => namesInUse.has(each) || new File(folder, each).exists,
  );
  const file = new File(folder, name);
  // The name came from outside: here it shows whether it still names one file of this folder.
  const isInside = file.uri.slice(0, file.uri.lastIndexOf("/")) === folder.uri.replace(/\/+$/, "");
  if (!isInside || file.name !== name) throw new Error("The file has a name that can't be kept on this device.");
  return file;
}

/** Null when the system has called it off. */
export async function downloadFile(download: FileDownload): Promise<DownloadedFile | null> {
  const { url, headers, fileName, onProgress } = download;
  const target = resolveDownloadTargetFile(fileName);
  const { name } = target;
  namesInUse.add(name);
  try {
    // In the background, iOS would wait for days for a host that is not there.
    const task = File.createDownloadTask(url, target, { headers, onProgress, sessionType: "foreground" });
    // Fails by itself where the host answers with an error.
    const file = await task.downloadAsync();
    return file && { share: (options) => shareInTurn(() => shareFile(file, options)) };
  } catch (error) {
    if (target.exists) target.delete();
    throw error;
  } finally {
    namesInUse.delete(name);
  }
}

async function shareFile(file: File, { mimeType, title }: { mimeType: string | null; title: string }): Promise<void> {
  // Few downloads need it, and every start of the app would load it.
  const { isAvailableAsync, shareAsync } = await import("expo-sharing");
  if (!(await isAvailableAsync())) return;
  // iOS would append an extension of its own to one that is there: "photo.jpg.jpeg".
  const isTypeKnown = Platform.OS === "ios" && splitFileName(file.name).extension !== "";
  await shareAsync(file.uri, { dialogTitle: title, ...(mimeType && !isTypeKnown && { mimeType }) });
}
