const policy = [
  "default-src 'none'",
  "script-src 'unsafe-inline' 'unsafe-eval' blob:",
  "style-src 'unsafe-inline'",
  "img-src data: blob:",
  "font-src data:",
  "media-src data: blob:",
  "connect-src 'none'",
  "form-action 'none'",
  "base-uri 'none'",
  "frame-src 'none'",
  "object-src 'none'",
].join("; ");

const prefix = `<!doctype html><meta http-equiv="Content-Security-Policy" content="${policy}">`;

/** An HTML file as a document that can run its own scripts and fetch nothing. `head` goes before all that is in it. */
export function withPreviewCsp(html: string, head = ""): string {
  return prefix + head + html.replace(/^\uFEFF/, "");
}

/** What a document that stands in no address of its own wants with another one. */
export function htmlPreviewNavigationKind(url: string): "initialDocument" | "fragment" | "blocked" {
  if (url === "" || url === "about:blank" || url === "about:srcdoc") return "initialDocument";
  return /^about:(blank|srcdoc)#/.test(url) ? "fragment" : "blocked";
}
