import { toByteArray } from "base64-js";
import type { ProjectIconPayload } from "@/protocol/project-records";

export function toIconDataUri({ mimeType, data }: ProjectIconPayload): string {
  return `data:${mimeType};base64,${data}`;
}

/**
 * Finds what in a drawing refers to something outside of it, such as another picture or a style sheet: a phone's
 * drawing library would fetch that.
 */
const outside = /<(image|feImage|foreignObject|script)\b|<!ENTITY|@import|href\s*=\s*["'](?!\s*#)|url\((?![\s"']*#)/i;

/** The drawing in such an address; null when it is none, or shows more than it holds itself. */
export function readSvgIcon(dataUri: string): string | null {
  const data = /^data:image\/svg\+xml;base64,([\s\S]+)$/i.exec(dataUri)?.[1];
  if (!data) return null;
  try {
    const svg = new TextDecoder().decode(toByteArray(data.replace(/\s/g, "")));
    return outside.test(svg) ? null : svg;
  } catch {
    return null;
  }
}

/** Few devices draw the icon files of Windows. */
export function isIconFile(dataUri: string): boolean {
  return /^data:image\/(x-icon|vnd\.microsoft\.icon);/i.test(dataUri);
}
