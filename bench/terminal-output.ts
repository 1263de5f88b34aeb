import { spawnSync } from "node:child_process";
import { join } from "node:path";
import { chromium } from "playwright-core";
import { findChromium, quietChromium } from "../scripts/find-chromium.ts";
import type { Row } from "./row.ts";

const root = join(import.meta.dirname, "..");
const rounds = 20;

interface BareTerminal {
  loadAddon: (addon: object) => void;
  open: (box: HTMLElement) => void;
  write: (text: string, onShown: () => void) => void;
}
interface Page extends Window {
  Terminal: new (options: object) => BareTerminal;
  UnicodeGraphemesAddon: { UnicodeGraphemesAddon: new () => object };
  ReactNativeWebView: { postMessage: (text: string) => void };
  __RUVAK_TERMINAL_WEBVIEW_RECEIVE__: (message: object) => void;
}

// It runs in the page, which gets nothing but this function.
/* oxlint-disable unicorn/consistent-function-scoping, no-underscore-dangle */
/** Says how long either terminal takes for the same output, until it is on the screen. */
async function compare(times: number): Promise<{ own: number; bare: number }> {
  const page = window as unknown as Page;
  const line = (index: number) =>
    `\x1b[3${index % 8}m${index}\x1b[0m The quick brown \x1b[1mfox\x1b[0m jumps over 漢字 and 😀 ${"-".repeat(index % 60)}\r\n`;
  const text = Array.from({ length: 120_000 }, (_, index) => line(index)).join("");
  const chunks = text.match(/[^]{1,32000}/g)!;
  // Each part is awaited before the next: with more at once, a terminal skips output that could not have been read.
  const parts = Array.from({ length: Math.ceil(chunks.length / 20) }, (_, part) =>
    chunks.slice(part * 20, part * 20 + 20),
  );
  const addBox = () => {
    const box = document.createElement("div");
    box.style.cssText = "flex: 0 0 380px; overflow: hidden";
    document.body.append(box);
    return box;
  };
  const painted = () => new Promise<number>((resolve) => requestAnimationFrame(resolve));

  const heard = new Map<string, () => void>();
  page.ReactNativeWebView = { postMessage: (sent) => heard.get(JSON.parse(sent).type)?.() };
  const say = (message: object) => page.__RUVAK_TERMINAL_WEBVIEW_RECEIVE__({ streamKey: "own", ...message });
  const look = { theme: {}, fontSize: 12, scrollbackLines: 10_000, fontFamily: "monospace" };
  const pendingModifiers = { ctrl: false, shift: false, alt: false };
  say({ type: "mount", initialSnapshot: null, pendingModifiers, swipeGesturesEnabled: false, ...look });
  const bare = new page.Terminal({ ...look, scrollback: 10_000, allowProposedApi: true, rows: 27, cols: 170 });
  bare.loadAddon(new page.UnicodeGraphemesAddon.UnicodeGraphemesAddon());
  bare.open(addBox());
  say({ type: "adoptSize", size: { rows: 27, cols: 170 } });

  // Whatever else the machine does only adds to a time: the least counts, as soon as it stays the same.
  const best = { own: Infinity, bare: Infinity };
  let isMarked = false;
  let steady = 0;
  for (let round = 0; round < times && steady < 4; round += 1) {
    const before = { ...best };
    let start = performance.now();
    for (const part of parts)
      await new Promise<void>((resolve) => {
        for (const chunk of part) bare.write(chunk, () => {});
        bare.write("", resolve);
      });
    await painted();
    best.bare = Math.min(best.bare, performance.now() - start);

    start = performance.now();
    for (const part of parts)
      await new Promise<void>((resolve) => {
        // The page tells of this mode as soon as it has come so far.
        heard.set("inputModeChange", resolve);
        for (const chunk of part) say({ type: "writeOutput", text: chunk });
        isMarked = !isMarked;
        say({ type: "writeOutput", text: isMarked ? "\x1b[?2004h" : "\x1b[?2004l" });
      });
    await painted();
    best.own = Math.min(best.own, performance.now() - start);
    steady = best.own < 0.99 * before.own || best.bare < 0.99 * before.bare ? 0 : steady + 1;
  }
  return best;
}

/** Ten megabytes of output, in a page with both terminals. */
export async function terminalOutput(): Promise<Row[]> {
  const build = ["build", "--config", "scripts/terminal-page.config.ts"];
  if (spawnSync("vite", build, { cwd: root, stdio: "inherit" }).status !== 0) throw new Error("There is no page.");
  const browser = await chromium.launch({ executablePath: findChromium(), args: quietChromium });
  try {
    const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
    await page.setContent(
      `<!doctype html><body style="display: flex; flex-direction: column; height: 100vh; margin: 0">`,
    );
    for (const path of [
      "node_modules/@xterm/xterm/lib/xterm.js",
      "node_modules/@xterm/addon-unicode-graphemes/lib/addon-unicode-graphemes.js",
      "src/terminal/web-view/terminal.page.js",
    ])
      await page.addScriptTag({ path: join(root, path) });
    const { own, bare } = await page.evaluate(compare, rounds);
    return [{ name: "terminal output, time against the bare emulator", figure: own / bare, bound: 1.1 }];
  } finally {
    await browser.close();
  }
}
