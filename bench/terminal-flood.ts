import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { openDemoPage } from "./demo-page.ts";
import type { Row } from "./row.ts";

const rounds = 10;
const lineCount = 240_000;
const modules = join(import.meta.dirname, "../node_modules/@xterm");

interface BareTerminal {
  loadAddon: (addon: object) => void;
  open: (box: HTMLElement) => void;
  write: (text: string, onShown?: () => void) => void;
}
interface BarePage extends Window {
  Terminal: new (options: object) => BareTerminal;
  UnicodeGraphemesAddon: { UnicodeGraphemesAddon: new () => object };
  writeAll: () => Promise<number>;
}

const makeLine = (_: unknown, index: number) =>
  `${index} \x1b[32mok\x1b[0m The quick brown fox jumps over the lazy dog, and ${"-".repeat(index % 40)}`;

/** Gives the page a function that says how long the emulator by itself takes for the text, until it is on the screen. */
async function openBare(page: Page, text: string): Promise<void> {
  for (const path of ["xterm/lib/xterm.js", "addon-unicode-graphemes/lib/addon-unicode-graphemes.js"])
    await page.addScriptTag({ path: join(modules, path) });
  await page.evaluate((written) => {
    const bare = window as unknown as BarePage;
    const terminal = new bare.Terminal({ scrollback: 10_000, allowProposedApi: true, rows: 45, cols: 129 });
    terminal.loadAddon(new bare.UnicodeGraphemesAddon.UnicodeGraphemesAddon());
    terminal.open(document.body);
    const chunks = written.match(/[^]{1,65536}/g)!;
    bare.writeAll = async () => {
      const start = performance.now();
      for (const chunk of chunks) terminal.write(chunk);
      await new Promise<void>((resolve) => terminal.write("", resolve));
      await new Promise(requestAnimationFrame);
      return performance.now() - start;
    };
  }, text);
}

/** Says how long it takes from the Enter key until a line is on the screen. */
async function runUntil(page: Page, command: string, lastLine: string): Promise<number> {
  await page.keyboard.type(command);
  await page.evaluate((awaited) => {
    const rows = document.querySelector(".xterm-rows")!;
    const shown = new Promise<number>((resolve) => {
      let start = 0;
      window.addEventListener("keydown", ({ timeStamp }) => (start = timeStamp), { capture: true, once: true });
      const observer = new MutationObserver(() => {
        if (!rows.textContent.includes(awaited)) return;
        observer.disconnect();
        requestAnimationFrame(() => resolve(performance.now() - start));
      });
      observer.observe(rows, { childList: true, subtree: true, characterData: true });
    });
    Object.assign(window, { shown });
  }, lastLine);
  await page.keyboard.press("Enter");
  return page.evaluate<number>("shown");
}

/** Twenty megabytes of a program's output, from the host to the screen. */
export async function terminalFlood(): Promise<Row[]> {
  const { daemon, page, openPage, close } = await openDemoPage();
  const folder = await mkdtemp(join(tmpdir(), "ruvak-"));
  try {
    const lines = Array.from({ length: lineCount }, makeLine);
    const file = join(folder, "output.txt");
    await writeFile(file, lines.join("\n"));
    const bare = await openPage();
    await openBare(bare, lines.join("\r\n"));
    await page.goto(`http://127.0.0.1:${daemon.port}`);
    await page.getByRole("button", { name: /^newer-node/ }).click();
    await page.getByRole("textbox", { name: "Message agent..." }).waitFor();
    await page.keyboard.press("Control+Shift+T");
    await page.locator(".xterm-rows").waitFor();

    // The least of many rounds: the program, the host and the page wait for each other thousands of times, and a busy
    // machine adds to each of these, but hardly to an emulator by itself.
    const least = { own: Infinity, bare: Infinity };
    for (let round = 10; round < 10 + rounds; round += 1) {
      await page.bringToFront();
      const command = `cat ${file}; echo; echo over-$((${round}))`;
      least.own = Math.min(least.own, await runUntil(page, command, `over-${round}`));
      await bare.bringToFront();
      least.bare = Math.min(least.bare, await bare.evaluate(() => (window as unknown as BarePage).writeAll()));
    }
    return [
      {
        name: "20 MB of a program's output to its last line, time against the bare emulator",
        figure: least.own / least.bare,
        bound: 1.3,
      },
    ];
  } finally {
    await close();
    await rm(folder, { recursive: true });
  }
}
