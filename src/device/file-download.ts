/** What is fetched, and where to. */
export interface FileDownload {
  /** Opens the file to whoever has it, so it belongs in no log and no message. */
  url: string;
  headers: Record<string, string>;
  /** Comes from the host, and may be anything. */
  fileName: string;
  /** The total is not above 0 while it is unknown. */
  onProgress: (progress: { bytesWritten: number; totalBytes: number }) => void;
}

export interface DownloadedFile {
  /** Offers the file to the phone's other apps. A browser keeps its downloads by itself. */
  share?: (options: { mimeType: string | null; title: string }) => Promise<void>;
}
