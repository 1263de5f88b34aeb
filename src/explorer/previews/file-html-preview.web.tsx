import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import type { FileHtmlPreviewProps } from "./file-html-preview-props";
import { withPreviewCsp } from "./preview-document";

const style = { flex: 1, minHeight: 0, width: "100%", border: 0, colorScheme: "light", backgroundColor: "#ffffff" };

/** Runs in the outer frame. */
function keepDocument(html: string): void {
  const frame = document.querySelector("iframe")!;
  let isOwn = false;
  let shownAt = 0;
  function show(): void {
    isOwn = true;
    shownAt = performance.now();
    frame.srcdoc = html;
  }
  frame.addEventListener("load", () => {
    if (isOwn) {
      isOwn = false;
      return;
    }
    // A document that leaves again at once would do so for ever: without scripts it stays.
    if (performance.now() - shownAt < 1000) frame.setAttribute("sandbox", "");
    show();
  });
  show();
}

/** Runs in the document, which has no address of its own: "#part" would mean a part of the app's page. */
function followAnchors(): void {
  addEventListener("click", (event) => {
    const link = event.target instanceof Element && event.target.closest('a[href^="#"]');
    if (!link || event.defaultPrevented) return;
    event.preventDefault();
    const name = link.getAttribute("href")!.slice(1) || "top";
    location.hash = name;
    document.getElementById(decodeURIComponent(name))?.scrollIntoView();
  });
}

const script = (code: string) => `<script>${code}</script>`;

/**
 * A document's own content security policy does not keep it from navigating to another address and taking data along.
 * The policy of the document around it does, so the preview is a frame within a frame. When the inner one has tried
 * to leave it shows an error, and the document is put back.
 */
function buildFrame(html: string): string {
  const page = withPreviewCsp(html, script(`(${followAnchors.toString()})()`));
  const content = JSON.stringify(page).replaceAll("<", "\\u003c");
  return withPreviewCsp(
    `<style>html, body, iframe { display: block; width: 100%; height: 100%; margin: 0; border: 0 }</style>
    <iframe sandbox="allow-scripts"></iframe>${script(`(${keepDocument.toString()})(${content})`)}`,
  );
}

/** An HTML file as a page that can run its own scripts, and can neither send anything out nor read anything of the app. */
export function FileHtmlPreview({ html, testID }: FileHtmlPreviewProps) {
  const { t } = useTranslation();
  const document = useMemo(() => buildFrame(html), [html]);
  return (
    <iframe
      title={t("panels.file.editor.preview")}
      data-testid={testID}
      sandbox="allow-scripts"
      srcDoc={document}
      style={style}
    />
  );
}
