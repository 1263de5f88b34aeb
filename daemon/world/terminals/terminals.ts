import { stat } from "node:fs/promises";
import { newId } from "../../../src/base/random.ts";
import { Listeners } from "../../../src/base/listeners.ts";
import type { TerminalInfo } from "../../../src/protocol/terminal-records.ts";
import type { DaemonConfig } from "../daemon-config.ts";
import { expandHome } from "../files/from-home.ts";
import type { Presence } from "../presence.ts";
import type { TerminalCall } from "./program-report.ts";
import { requireProgram } from "./require-program.ts";
import { Terminal, type NewTerminal, type TerminalSurroundings } from "./terminal.ts";

export interface TerminalPlace {
  cwd?: string | undefined;
  workspaceId?: string | undefined;
}

/** The terminals that are open. One whose program ends is gone. */
export class Terminals {
  /** Tells which one is new, different or gone. */
  readonly changes = new Listeners<Terminal>();
  /** Tells of those that want their person while nobody looks at them. */
  readonly alarms = new Listeners<{ terminal: Terminal; call: TerminalCall }>();
  readonly #terminals = new Map<string, Terminal>();
  readonly #surroundings: TerminalSurroundings;
  /** False for a workspace that is put away: its terminals are ended only once. */
  readonly #isOpen: (workspaceId: string) => boolean;

  constructor(config: DaemonConfig, presence: Presence, isOpen: (workspaceId: string) => boolean) {
    this.#isOpen = isOpen;
    const hearsReports = () => config.value.enableTerminalAgentHooks;
    this.#surroundings = { hearsReports, isPresentAt: (client) => presence.isAt(client) };
    config.changes.add(() => {
      if (!hearsReports()) for (const terminal of this.#terminals.values()) terminal.forgetReport();
    });
    presence.signs.add((client) => {
      for (const terminal of this.#terminals.values()) if (terminal.isShownTo(client)) terminal.noteLook();
    });
  }

  find(id: string): Terminal | undefined {
    return this.#terminals.get(id);
  }

  /** Throws when there is no such terminal. */
  get(id: string): Terminal {
    const terminal = this.find(id);
    if (!terminal) throw new Error("This terminal has ended.");
    return terminal;
  }

  /** False when it has ended already. */
  kill(id: string): boolean {
    const terminal = this.find(id);
    terminal?.kill();
    if (terminal) this.changes.call(terminal);
    return terminal !== undefined;
  }

  list(place: TerminalPlace): TerminalInfo[] {
    const open = [...this.#terminals.values()].filter(({ isUnwanted }) => !isUnwanted);
    return open.map(({ info }) => info).filter((info) => isIn(info, place));
  }

  /** Whether a person has opened one there, or typed into one of the project's. */
  isPersonIn(workspaceId: string): boolean {
    return this.list({ workspaceId }).some(({ id }) => this.get(id).isPersons);
  }

  async create({
    name,
    ...wanted
  }: Omit<NewTerminal, "id" | "name"> & { name?: string | undefined }): Promise<Terminal> {
    const folder = await stat(wanted.cwd).catch(() => undefined);
    if (!folder?.isDirectory()) throw new Error(`There is no folder ${wanted.cwd}.`);
    // There is no shell that would do this.
    const command = wanted.command && expandHome(wanted.command);
    if (command !== undefined) await requireProgram(command, wanted.cwd);
    if (wanted.workspaceId && !this.#isOpen(wanted.workspaceId)) throw new Error("This workspace is being archived.");
    const id = newId();
    const terminal = new Terminal({ ...wanted, command, id, name: name ?? this.#findFreeName() }, this.#surroundings);
    this.#terminals.set(id, terminal);
    terminal.changes.add(() => this.changes.call(terminal));
    terminal.alarms.add((call) => this.alarms.call({ terminal, call }));
    terminal.end.add(() => {
      this.#terminals.delete(id);
      this.changes.call(terminal);
    });
    this.changes.call(terminal);
    return terminal;
  }

  #findFreeName(): string {
    const taken = new Set([...this.#terminals.values()].map(({ info }) => info.name));
    let number = 1;
    while (taken.has(`Terminal ${number}`)) number += 1;
    return `Terminal ${number}`;
  }

  /** Ends all of a place; without one, all that there are. */
  close(place: TerminalPlace = {}): void {
    for (const { id } of this.list(place)) this.kill(id);
  }

  /** For the daemon's end. Resolves when no program is left. */
  async end(): Promise<void> {
    this.close();
    await Promise.all([...this.#terminals.values()].map(({ farewell }) => farewell));
  }
}

/** A workspace has its terminals wherever they are at work; any other place is a folder. */
export function isIn(terminal: TerminalInfo, { cwd, workspaceId }: TerminalPlace): boolean {
  if (workspaceId !== undefined) return terminal.workspaceId === workspaceId;
  return cwd === undefined || terminal.cwd === cwd;
}
