import type { AttachmentFiles } from "./attachment-files";
import { browserAttachmentFiles } from "./browser-attachment-files";
import { isDesktopShellRuntime } from "./desktop-bridge";
import { desktopAttachmentFiles } from "./desktop-attachment-files";

/**
 * Both are small and in the page from the start: a picture must not be lost because the host that serves the page is away
 * when it is pasted.
 */
export function getAttachmentFiles(): AttachmentFiles {
  return isDesktopShellRuntime() ? desktopAttachmentFiles : browserAttachmentFiles;
}
