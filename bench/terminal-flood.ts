import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { spawn } from "@lydell/node-pty";
import type { Page } from "playwright-core";
import { Screen } from "../daemon/world/terminals/screen.ts";
import { openDemoPage } from "./demo-page.ts";
import type { Row } from "./row.ts";

const mostRounds = 40;
const lineCount = 240_000;
/** After a flood the page is drawn anew, which is not to fall into the next measurement. */
const restMs = 800;

const makeLine = (_: unknown, index: number) =>
  `${index} \x1b[32mok\x1b[0m The quick brown fox jumps over the lazy dog, and ${"-".repeat(index % 40)}`;

/** A program's terminal with nothing but an emulator behind it. Gives a function that says how long a command takes there. */
function openBare(): { runUntil: (command: string, lastLine: string) => Promise<number>; end: () => void } {
  const size = { rows: 45, cols: 129 };
  const screen = new Screen(size, () => {});
  const pty = spawn(process.env["SHELL"] ?? "/bin/sh", [], { ...size, name: "xterm-256color" });
  let end = "";
  let hear: ((shown: string) => void) | undefined;
  pty.onData((text) =>
    screen.write(text, () => {
      end = (end + text).slice(-1000);
      hear?.(end);
    }),
  );
  return {
    runUntil: (command, lastLine) =>
      new Promise((resolve) => {
        const start = performance.now();
        hear = (shown) => {
          if (shown.includes(lastLine)) resolve(performance.now() - start);
        };
        pty.write(`${command}\r`);
      }),
    end: () => pty.kill(),
  };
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
  const { daemon, page, close } = await openDemoPage();
  const bare = openBare();
  const folder = await mkdtemp(join(tmpdir(), "ruvak-"));
  try {
    const lines = Array.from({ length: lineCount }, makeLine);
    const file = join(folder, "output.txt");
    await writeFile(file, lines.join("\n"));
    await page.goto(`http://127.0.0.1:${daemon.port}`);
    await page.getByRole("button", { name: /^newer-node/ }).click();
    await page.getByRole("textbox", { name: "Message agent..." }).waitFor();
    await page.keyboard.press("Control+Shift+T");
    await page.locator(".xterm-rows").waitFor();

    // Whatever else the machine does only adds to a time: the least counts, as soon as it stays the same.
    const least = { own: Infinity, bare: Infinity };
    let steady = 0;
    for (let round = 10; round < 10 + mostRounds && steady < 8; round += 1) {
      const before = { ...least };
      const command = `cat ${file}; echo; echo over-$((${round}))`;
      least.own = Math.min(least.own, await runUntil(page, command, `over-${round}`));
      await wait(restMs);
      least.bare = Math.min(least.bare, await bare.runUntil(command, `over-${round}`));
      steady = least.own < 0.99 * before.own || least.bare < 0.99 * before.bare ? 0 : steady + 1;
    }
    return [
      {
        name: "20 MB of a program's output to its last line, time against an emulator that reads it itself",
        figure: least.own / least.bare,
        bound: 1.25,
      },
    ];
  } finally {
    bare.end();
    await close();
    await rm(folder, { recursive: true });
  }
}
