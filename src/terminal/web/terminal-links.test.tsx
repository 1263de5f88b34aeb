/*
 * Runs the link provider against a real emulator without a screen, and asks it for one row in the
 * middle of a wrapped line. The expected links and the recorded file questions together show that
 * names outside that row are not looked up.
 */
import { Terminal as Emulator } from "@xterm/headless";
import type { ILink, ILinkProvider, Terminal } from "@xterm/xterm";
import { expect, test } from "vitest";
import { addTerminalLinks } from "./terminal-links";

test("each row has the links that can be seen in it, however long its line is", async () => {
  const emulator = new Emulator({ cols: 20, rows: 9, allowProposedApi: true });
  let provider: ILinkProvider | undefined;
  const terminal = Object.assign(emulator, { registerLinkProvider: (given: ILinkProvider) => (provider = given) });
  const asked: string[] = [];
  addTerminalLinks(terminal as unknown as Terminal, document.body, {
    openUrl() {},
    openFile() {},
    async resolveFile(text) {
      asked.push(text);
      return { path: text };
    },
  });
  // Nine names of 8 characters and 8 spaces make 80, which fills exactly four rows of 20.
  const names = Array.from({ length: 9 }, (_, index) => `src/${index}.ts`);
  await new Promise<void>((resolve) => emulator.write(names.join(" "), resolve));
  // Row 4 holds characters 61 to 80. "src/6.ts" covers 55 to 62, so it starts at column 15 of row
  // 3 and ends at column 2 of row 4. "src/5.ts" ends at 53 and must not appear.
  const links = await new Promise<ILink[] | undefined>((resolve) => provider!.provideLinks(4, resolve));
  expect(links?.map(({ text, range }) => [text, range.start, range.end])).toEqual([
    ["src/6.ts", { x: 15, y: 3 }, { x: 2, y: 4 }],
    ["src/7.ts", { x: 4, y: 4 }, { x: 11, y: 4 }],
    ["src/8.ts", { x: 13, y: 4 }, { x: 20, y: 4 }],
  ]);
  expect(asked).toEqual(["src/6.ts", "src/7.ts", "src/8.ts"]);
});
