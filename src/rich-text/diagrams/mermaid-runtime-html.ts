/*
 * Builds one self-contained HTML string from the Mermaid library, the drawing script, a style and
 * a content policy that admits inline code and `data:` images, the form in which the page shows
 * its drawing.
 */
import mermaid from "mermaid/dist/mermaid.min.js";
import page from "./diagram.page.js";

const policy = "default-src 'none'; script-src 'unsafe-inline'; style-src 'unsafe-inline'; img-src data:";
/**
 * Without `touch-action: none` the browser would take drags and pinches for itself, and the page's
 * pointer listeners would lose them.
 */
const style = `
html { overflow: hidden; touch-action: none; user-select: none; -webkit-user-select: none }
img { position: fixed; top: 0; left: 0 }
`;

/** The page that draws diagrams, with all that it needs in it. */
export const mermaidRuntimeHtml = `<!doctype html>
<html>
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${policy}">
<meta name="viewport" content="width=device-width, initial-scale=1">
<style>${style}</style>
<script>${mermaid}</script>
<script>${page}</script>
</head>
<body></body>
</html>`;
