import type { Readable } from "node:stream";
import { createInterface } from "node:readline";
import { stripVTControlCharacters } from "node:util";
import type { PluginLogEntry } from "../../../src/protocol/plugin-records.ts";

const mostEntries = 1000;
const longestLine = 4000;

/** The last lines that a plugin has printed. */
export class PluginLog {
  #entries: readonly PluginLogEntry[] = [];
  #count = 0;

  get entries(): PluginLogEntry[] {
    return [...this.#entries];
  }

  follow(output: Readable, stream: PluginLogEntry["stream"]): void {
    createInterface({ input: output }).on("line", (line) => {
      const message = stripVTControlCharacters(line).slice(0, longestLine);
      const entry = { sequence: this.#count++, timestamp: new Date().toISOString(), stream, message };
      this.#entries = [...this.#entries.slice(1 - mostEntries), entry];
    });
  }
}
