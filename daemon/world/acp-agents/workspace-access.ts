import { resolve } from "node:path";
import {
  RequestError,
  type CreateTerminalRequest,
  type ReadTextFileRequest,
  type WriteTextFileRequest,
} from "@agentclientprotocol/sdk";
import { newId } from "../../../src/base/random.ts";
import { findInside, findPlace } from "../files/inside.ts";
import { readRealFile } from "../files/real-file.ts";
import type { Turn } from "../agents/turn.ts";
import { AgentTerminal } from "./agent-terminal.ts";

/** In bytes, of a file that an agent reads at one go. */
const longestFile = 10 * 1024 * 1024;

/** What an agent can have the daemon do in its workspace, and nowhere else. */
export class WorkspaceAccess {
  readonly #folder: string;
  readonly #onTerminalNews: (terminalId: string) => void;
  readonly #terminals = new Map<string, AgentTerminal>();
  readonly #released = new Set<string>();
  /** Files that the person has handed over: they lie with the daemon's own. */
  readonly #given = new Set<string>();

  constructor(folder: string, onTerminalNews: (terminalId: string) => void) {
    this.#folder = folder;
    this.#onTerminalNews = onTerminalNews;
  }

  give(paths: readonly string[]): void {
    for (const path of paths) this.#given.add(path);
  }

  async read({ path, line, limit }: ReadTextFileRequest): Promise<string> {
    const place = this.#given.has(resolve(path)) ? path : await this.#refuse(findInside(this.#folder, path), path);
    const text = (await this.#refuse(readRealFile(place, longestFile), path)).toString();
    if (!line && !limit) return text;
    const start = Math.max(0, (line ?? 1) - 1);
    return text
      .split("\n")
      .slice(start, limit ? start + limit : undefined)
      .join("\n");
  }

  async write({ path, content }: WriteTextFileRequest, turn: Turn): Promise<void> {
    await turn.writeFile(await this.#refuse(findPlace(this.#folder, path), path), content);
  }

  async startTerminal({ cwd, ...command }: CreateTerminalRequest, usualFolder: string): Promise<string> {
    const folder = await this.#refuse(findInside(this.#folder, cwd ?? usualFolder), cwd ?? usualFolder);
    const id = newId();
    this.#terminals.set(id, new AgentTerminal(command, folder, () => this.#onTerminalNews(id)));
    return id;
  }

  findTerminal(id: string): AgentTerminal | undefined {
    return this.#terminals.get(id);
  }

  /** Fails for one that the agent has never had. */
  getTerminal(id: string): AgentTerminal {
    const terminal = this.findTerminal(id);
    if (!terminal) throw RequestError.resourceNotFound(id);
    return terminal;
  }

  /** Ends its command. Tool calls can show it until the turn is over. */
  async releaseTerminal(id: string): Promise<void> {
    const terminal = this.getTerminal(id);
    this.#released.add(id);
    await terminal.kill();
  }

  endTurn(): void {
    for (const id of this.#released) this.#terminals.delete(id);
    this.#released.clear();
  }

  /** Ends all commands. */
  async close(): Promise<void> {
    await Promise.all([...this.#terminals.values()].map((terminal) => terminal.kill()));
  }

  /** Has the agent know why, in place of an inner error. */
  async #refuse<Found>(found: Promise<Found>, path: string): Promise<Found> {
    return found.catch((error: NodeJS.ErrnoException) => {
      if (error.code === "ENOENT") throw RequestError.resourceNotFound(path);
      throw RequestError.invalidParams({ path }, error.message);
    });
  }
}
