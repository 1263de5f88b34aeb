const extensions = new Map([
  ["image/png", ".png"],
  ["image/jpeg", ".jpg"],
  ["image/gif", ".gif"],
  ["image/webp", ".webp"],
  ["image/avif", ".avif"],
  ["image/heic", ".heic"],
  ["image/heif", ".heif"],
  ["image/tiff", ".tiff"],
  ["image/bmp", ".bmp"],
  ["image/svg+xml", ".svg"],
]);
const mimeTypes = new Map([
  ...[...extensions].map(([type, extension]) => [extension, type] as const),
  [".jpeg", "image/jpeg"],
]);

/**
 * With the dot. File names come from outside and become part of a path: what does not look like an extension is none.
 */
export function getFileExtensionFromName(name: string | null | undefined): string | undefined {
  return /\.[a-z\d]{1,10}$/i.exec(name ?? "")?.[0];
}

/** The one spelling of a type. What says nothing of itself is told by its file's extension, else taken for a photo. */
export function normalizeMimeType(type: string | null | undefined, extension?: string): string {
  const named = type?.split(";")[0]!.trim().toLowerCase();
  if (named === "image/jpg") return "image/jpeg";
  return named || mimeTypes.get(extension?.toLowerCase() ?? "") || "image/jpeg";
}

export function getMimeTypeExtension(mimeType: string): string {
  return extensions.get(mimeType) ?? ".img";
}
