export interface RichClipboardWriter {
  supportsHtml: () => boolean;
  /** Writes one thing in several forms, each under its MIME type. */
  write: (forms: Record<string, string>) => Promise<void>;
}

/** Null where the browser takes plain text only, as it does on a page that is not served securely. */
export function getRichClipboardWriter(): RichClipboardWriter | null {
  if (typeof ClipboardItem === "undefined" || typeof navigator.clipboard?.write !== "function") return null;
  return {
    supportsHtml: () => ClipboardItem.supports?.("text/html") ?? true,
    write: (forms) => {
      const blobs = Object.entries(forms).map(([type, text]) => [type, new Blob([text], { type })] as const);
      return navigator.clipboard.write([new ClipboardItem(Object.fromEntries(blobs))]);
    },
  };
}
