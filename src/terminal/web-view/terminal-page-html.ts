import script from "./terminal.page.js";

/** Nothing comes from the network, and nothing goes there. */
const policy = "default-src 'none'; script-src 'unsafe-inline'; style-src 'unsafe-inline'";
const style = `html, body { display: flex; flex: 1; width: 100%; height: 100%; margin: 0; overflow: hidden }`;

/** The page in which phones show a terminal, with all that it needs in it. */
export const terminalEmulatorWebViewHtml = `<!doctype html>
<html>
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${policy}">
<meta name="viewport" content="width=device-width, initial-scale=1, maximum-scale=1">
<style>${style}</style>
</head>
<body><script>${script.replace(/<(?=\/script)/gi, "<\\")}</script></body>
</html>`;
