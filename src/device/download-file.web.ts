import type { DownloadedFile, FileDownload } from "./file-download";

/** Leaves the file to the browser, which tells nothing of how that goes. */
export async function downloadFile({ url, fileName }: FileDownload): Promise<DownloadedFile | null> {
  triggerBrowserDownload(url, fileName);
  return {};
}

export function triggerBrowserDownload(url: string, fileName: string): void {
  const link = document.createElement("a");
  link.href = url;
  link.download = fileName;
  link.rel = "noopener";
  document.body.append(link);
  link.click();
  link.remove();
}
