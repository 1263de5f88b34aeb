import { openExternalUrl } from "@/device/open-external-url";

/** Asked before a link opens; exactly false keeps it from opening. */
export type OnMarkdownLinkPress = (href: string) => boolean | void;

export function followMarkdownLink(href: string, onLinkPress: OnMarkdownLinkPress | undefined): void {
  if (!href || onLinkPress?.(href) === false) return;
  openExternalUrl(href).catch((error: unknown) => console.error("[Markdown]", error));
}
