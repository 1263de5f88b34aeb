import { z } from "zod";
import type { AttachmentMetadata } from "@/session/attachment-metadata";
import type { WorkspaceAttachment } from "@/session/composer-attachment";

/** What a page tells of one of its elements. The page is anybody's, so it is checked. */
export const PickedElementSchema = z.object({
  url: z.string(),
  selector: z.string(),
  tag: z.string(),
  text: z.string(),
  outerHTML: z.string(),
  /** Where it is painted, in px of the page. */
  area: z.object({ x: z.number(), y: z.number(), width: z.number(), height: z.number() }),
});
export type PickedElement = z.infer<typeof PickedElementSchema>;

/** The element in words, as agents get it. */
export function formatElement({ url, selector, text, outerHTML }: PickedElement, comment = ""): string {
  const lines = [comment, `Page: ${url}`, `Element: ${selector}`, text && `Text: ${text}`, `HTML: ${outerHTML}`];
  return lines.filter(Boolean).join("\n");
}

/** For the composers of a workspace. */
export function buildElementAttachment(
  picked: PickedElement,
  comment: string,
  screenshot: AttachmentMetadata | undefined,
): WorkspaceAttachment {
  const { area: _, ...element } = picked;
  const said = comment.trim();
  return {
    kind: "browser_element",
    attachment: {
      ...element,
      ...(said && { comment: said }),
      formatted: formatElement(picked, said),
      ...(screenshot && { screenshot }),
    },
  };
}
