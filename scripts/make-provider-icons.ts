import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/**
 * Takes the logos of agents from the package @lobehub/icons-static-svg, and draws the others plainly. The package is large
 * and used for nothing else: unpack it somewhere, and give its folder "icons" as the argument.
 */
const [source = "icons"] = process.argv.slice(2);
const providers = join(import.meta.dirname, "../src/providers");

interface Drawing {
  viewBox: string;
  paths: { d: string; opacity?: number }[];
}

/** All logos there have one colour and the same size. What only shades them is left out. */
function takeLogo(name: string): Drawing {
  const text = readFileSync(join(source, `${name}.svg`), "utf8").replace(/<(mask|defs)\b.*?<\/\1>/gs, "");
  const paths = [...text.matchAll(/<path\b[^>]*?\sd="([^"]+)"[^>]*/g)].map(([tag, d]) => ({
    d: d!,
    ...(tag.includes(" opacity=") && { opacity: 0.4 }),
  }));
  return { viewBox: "0 0 24 24", paths };
}

const builtin: Record<string, Drawing> = {
  claude: takeLogo("claude"),
  codex: takeLogo("openai"),
  copilot: takeLogo("githubcopilot"),
  minimax: takeLogo("minimax"),
  opencode: {
    viewBox: "96 64 288 384",
    paths: [{ d: "M168 232h144v144H168z", opacity: 0.4 }, { d: "M96 64h288v384H96zM168 136v240h144V136z" }],
  },
  omp: { viewBox: "4 4 56 56", paths: [{ d: "M6 10h52v12h-8v36H38V22H26v26H14V22H6z" }] },
  pi: {
    viewBox: "100 100 600 600",
    paths: [{ d: "M165 165h352v235H400v117H282v118H165zM282 282v118h118V282z" }, { d: "M517 400h118v235H517z" }],
  },
};

/** By the provider's id: the file of its logo. */
const logos: Record<string, string> = {
  agy: "antigravity",
  "amp-acp": "amp",
  cline: "cline",
  "codebuddy-code": "codebuddy",
  "cortex-code": "snowflake",
  cursor: "cursor",
  deepagents: "langchain",
  gemini: "gemini",
  "glm-acp-agent": "zai",
  goose: "goose",
  grok: "grok",
  junie: "junie",
  kilo: "kilocode",
  kimi: "kimi",
  "minimax-code": "minimax",
  "mistral-vibe": "mistral",
  poolside: "poolside",
  qoder: "qoder",
  "qwen-code": "qwen",
  traecli: "trae",
};

/** The package does not have these: a few strokes that go with the name. */
const strokes: Record<string, string> = {
  "agoragentic-acp": "M3 21h18M5 21V10M10 21V10M14 21V10M19 21V10M3 10l9-6 9 6z",
  auggie: "M5 20L12 4l7 16M8 14h8",
  autohand:
    "M8 12V5.5a1.5 1.5 0 013 0V11M11 11V4.5a1.5 1.5 0 013 0V11M14 11V6.5a1.5 1.5 0 013 0V15a6 6 0 01-6 6c-3 0-4-1.5-7-6a1.6 1.6 0 012.5-2L8 14.5z",
  codewhale:
    "M3 14c0 4 3.5 6.5 8 6.5 5 0 8-3.5 8-8.5 0-1.5 1-3 2-4-2-.5-3.5 0-4.5 1-1-1-2.5-1.5-4.5-1 1 1 2 2.5 2 4-1.5 0-3-1-5-1-3 0-6 .5-6 3zM7 15.5h.01",
  "corust-agent": "M12 3l8 4.5v9L12 21l-8-4.5v-9zM12 9a3 3 0 100 6 3 3 0 000-6z",
  "crow-cli": "M15 8h.01M3 20l6-7V9a5 5 0 0110 0l2 1.5-2 1V13c0 4-3 7-7 7z",
  dimcode: "M20 14.5A8.5 8.5 0 119.5 4 6.5 6.5 0 0020 14.5z",
  dirac: "M7 4l-4 8 4 8M12 4v16M17 4l4 8-4 8",
  "factory-droid": "M12 3v18M3 12h18M5.6 5.6l12.8 12.8M18.4 5.6L5.6 18.4",
  "fast-agent": "M13 3L5 14h6l-1 7 9-12h-6z",
  gjc: "M8 3c-4 2-4 7 0 9l4 3 4-3c4-2 4-7 0-9 0 3-1 4-2 5M8 3c0 3 1 4 2 5M12 15v6M9 19l3 2 3-2",
  "minion-code": "M12 4a8 8 0 100 16 8 8 0 000-16zM12 9a3 3 0 100 6 3 3 0 000-6zM1.5 12H4M20 12h2.5",
  nova: "M12 3c1 5 4 8 9 9-5 1-8 4-9 9-1-5-4-8-9-9 5-1 8-4 9-9z",
  sigit: "M6 4v16M6 15c8 0 12-2 12-9M14.5 8.5L18 5l3.5 3.5",
  stakpak: "M12 2l9 5-9 5-9-5zM3 12l9 5 9-5M3 17l9 5 9-5",
  vtcode: "M3 6l4 12 4-12M13 6h8M17 6v12",
};

function writeLogo(name: string): string {
  const { viewBox, paths } = takeLogo(name);
  const drawn = paths
    .map(({ d, opacity }) => `<path d="${d}"${opacity ? ` fill-opacity="${opacity}"` : ""}/>`)
    .join("");
  return wrap(viewBox, 'fill="currentColor" fill-rule="evenodd"', drawn);
}

const writeStrokes = (d: string) =>
  wrap(
    "0 0 24 24",
    'fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"',
    `<path d="${d}"/>`,
  );

const wrap = (viewBox: string, look: string, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="16" height="16" viewBox="${viewBox}" ${look}>${content}</svg>`;

const drawings = [
  ...Object.entries(logos).map(([id, name]) => [id, writeLogo(name)] as const),
  ...Object.entries(strokes).map(([id, d]) => [id, writeStrokes(d)] as const),
].toSorted(([one], [other]) => one.localeCompare(other));

const write = (path: string, content: object) =>
  writeFileSync(join(providers, path), `${JSON.stringify(content, null, 2)}\n`);
write("icons/builtin-drawings.json", builtin);
write("catalog/drawings.json", Object.fromEntries(drawings));
