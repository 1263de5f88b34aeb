/**
 * Writes any text with the letters, digits, "_", "-" and "~" that no address and no automation tool reads otherwise.
 * Percent signs would not do: the router decodes them more than once.
 */
export function encodeFilePathForPathSegment(text: string): string {
  // Half a character, such as the end of a name that was cut off, cannot be written.
  return encodeURIComponent(text.replace(/[\ud800-\udfff]/gu, "\ufffd"))
    .replace(/[!'()*.~]/g, (mark) => `%${mark.charCodeAt(0).toString(16)}`)
    .replaceAll("%", "~");
}

export function decodePathSegment(segment: string): string | null {
  if (!/^(?:[\w-]|~[\da-f]{2})+$/i.test(segment)) return null;
  try {
    return decodeURIComponent(segment.replaceAll("~", "%"));
  } catch {
    return null;
  }
}

/** A workspace's id is written in the same way, and is null for a segment that names none. */
export { encodeFilePathForPathSegment as encodeWorkspaceIdForPathSegment };
export { decodePathSegment as decodeWorkspaceIdFromPathSegment };
