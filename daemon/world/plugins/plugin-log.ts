import type { Readable } from "node:stream";
import { stripVTControlCharacters } from "node:util";
import type { PluginLogEntry } from "../../../src/protocol/plugin-records.ts";

const mostEntries = 1000;
const longestLine = 4000;
/** Of a line that is yet to end, so much is kept, colours and all. */
const longestStart = 4 * longestLine;
/** A break that a "\r" at the end may still be half of comes with the next text. */
const lineBreak = /\r?\n|\r(?!$)/;

/** The last lines that a plugin has printed. */
export class PluginLog {
  #entries: readonly PluginLogEntry[] = [];
  #count = 0;

  get entries(): PluginLogEntry[] {
    return [...this.#entries];
  }

  /** However much comes, and however fast, it takes little memory and leaves time for others. */
  follow(output: Readable, stream: PluginLogEntry["stream"]): void {
    let start = "";
    output.setEncoding("utf8");
    output.on("data", (text: string) => {
      const lines = (start + text).split(lineBreak);
      start = detach(lines.pop()!.slice(0, longestStart));
      this.#add(lines, stream);
    });
    output.on("end", () => {
      if (start) this.#add([start.replace(/\r$/, "")], stream);
    });
  }

  #add(lines: readonly string[], stream: PluginLogEntry["stream"]): void {
    const timestamp = new Date().toISOString();
    const sequence = this.#count;
    this.#count += lines.length;
    const skipped = Math.max(0, lines.length - mostEntries);
    const entries = lines.slice(skipped).map((line, index) => ({
      sequence: sequence + skipped + index,
      timestamp,
      stream,
      message: detach(stripVTControlCharacters(line.slice(0, longestStart)).slice(0, longestLine)),
    }));
    this.#entries = [...this.#entries, ...entries].slice(-mostEntries);
  }
}

/** A part of a text keeps all of that text in memory, unless it is a copy. */
function detach(part: string): string {
  return Buffer.from(part).toString();
}
