const types = new Map(
  Object.entries({
    avif: "image/avif",
    bmp: "image/bmp",
    gif: "image/gif",
    heic: "image/heic",
    jpeg: "image/jpeg",
    jpg: "image/jpeg",
    png: "image/png",
    svg: "image/svg+xml",
    tiff: "image/tiff",
    webp: "image/webp",
    mp3: "audio/mpeg",
    mp4: "video/mp4",
    wav: "audio/wav",
    csv: "text/csv",
    html: "text/html",
    log: "text/plain",
    md: "text/markdown",
    txt: "text/plain",
    json: "application/json",
    pdf: "application/pdf",
    xml: "application/xml",
    zip: "application/zip",
  }),
);
/** What agents can look at. All else they read as a file. */
const pictures = ["image/png", "image/jpeg", "image/gif", "image/webp"];

/** By the ending of its name, where the system says nothing of a file. */
export function getMimeTypeFromPath(path: string): string {
  const [, ending = ""] = /\.([a-z\d]+)$/i.exec(path) ?? [];
  return types.get(ending.toLowerCase()) ?? "application/octet-stream";
}

/** Nothing for what is no picture that an agent could look at. */
export function resolveRasterImageMimeType({
  mimeType,
  path,
}: {
  mimeType?: string;
  path: string;
}): string | undefined {
  const type = mimeType?.toLowerCase() || getMimeTypeFromPath(path);
  return pictures.find((picture) => picture === type.replace("image/jpg", "image/jpeg"));
}
