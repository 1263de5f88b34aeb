import { existsSync, readdirSync, readFileSync } from "node:fs";
import { readdir, rm } from "node:fs/promises";
import { join } from "node:path";
import { createSerialQueue } from "../../../src/base/serial-queue.ts";
import {
  AgentSkillSelectionSchema,
  type AgentSkillOperation,
  type AgentSkillSelection,
  type AgentSkillsSaveResult,
  type AgentSkillsStatus,
} from "../../../src/protocol/agent-skills.ts";
import { parseSkill } from "../files/list-skills.ts";
import { JsonFile } from "../json-file.ts";
import { readTextFile, replaceTextFile } from "../text-file.ts";

/** What Ruvak brings along: a file for each skill, named after it. */
const ownSkills = join(import.meta.dirname, "../../skills");

export interface InstalledSkill {
  name: string;
  description: string;
  path: string;
  /** What it has an agent do. */
  steps: string;
}

const everything: AgentSkillSelection = { mode: "all" };

/**
 * Ruvak's own skills, as far as they are installed: copies in the daemon's data, never in a person's own folders. A name
 * that a client gives is looked up among the own skills, and is never part of a path.
 */
export class AgentSkills {
  /** Where the installed ones lie. */
  readonly folder: string;
  readonly #selection: JsonFile<typeof AgentSkillSelectionSchema>;
  readonly #inTurn = createSerialQueue();

  constructor(home: string) {
    this.folder = join(home, "skills");
    this.#selection = new JsonFile(join(home, "agent-skills.json"), AgentSkillSelectionSchema);
  }

  /** As they are at this moment, so that the next message to any agent can tell of them. */
  get installed(): InstalledSkill[] {
    const names = existsSync(this.folder) ? readdirSync(this.folder).toSorted() : [];
    return names.flatMap((name) => {
      const path = join(this.folder, name, "SKILL.md");
      return existsSync(path) ? { name, path, ...parseSkill(readFileSync(path, "utf8")) } : [];
    });
  }

  getStatus(): Promise<AgentSkillsStatus> {
    return this.#inTurn(() => this.#read());
  }

  /** Brings what was chosen up to date. Nothing is taken away. */
  reconcile(): Promise<AgentSkillsStatus> {
    return this.#inTurn(() => this.#install());
  }

  uninstall(): Promise<AgentSkillsStatus> {
    return this.#inTurn(async () => {
      await rm(this.folder, { recursive: true, force: true });
      return this.#read();
    });
  }

  /** Saves nothing as long as skills would go that the person has not confirmed. */
  saveSelection(selection: AgentSkillSelection, confirmedRemovals: readonly string[]): Promise<AgentSkillsSaveResult> {
    return this.#inTurn(async () => {
      const { installed } = await this.#read();
      const removals = installed.filter((name) => !isSelected(selection, name));
      if (removals.some((name) => !confirmedRemovals.includes(name))) {
        return { ...(await this.#read()), confirmationRequired: { removals } };
      }
      await this.#selection.write(selection);
      for (const name of removals) await rm(join(this.folder, name), { recursive: true, force: true });
      // Skills that are not installed yet have to be installed first.
      const status = installed.length > 0 ? await this.#install() : await this.#read();
      return { ...status, confirmationRequired: null };
    });
  }

  /** Takes over what an older app kept, unless something has been chosen since. */
  importSelection(selection: AgentSkillSelection): Promise<{ imported: boolean; selection: AgentSkillSelection }> {
    return this.#inTurn(async () => {
      const saved = await this.#selection.read();
      if (!saved) await this.#selection.write(selection);
      return { imported: !saved, selection: saved ?? selection };
    });
  }

  async #install(): Promise<AgentSkillsStatus> {
    for (const { kind, name } of (await this.#read()).ops) {
      if (kind === "delete") continue;
      await replaceTextFile(join(this.folder, name, "SKILL.md"), (await readTextFile(join(ownSkills, `${name}.md`)))!);
    }
    return this.#read();
  }

  async #read(): Promise<AgentSkillsStatus> {
    const selection = (await this.#selection.read()) ?? everything;
    const files = await readdir(ownSkills);
    const available = files.flatMap((file) => (file.endsWith(".md") ? file.slice(0, -3) : [])).toSorted();
    const installed = (await readdir(this.folder).catch((): string[] => [])).toSorted();
    const ops: AgentSkillOperation[] = [];
    for (const name of available.filter((each) => isSelected(selection, each))) {
      const wanted = await readTextFile(join(ownSkills, `${name}.md`));
      const present = await readTextFile(join(this.folder, name, "SKILL.md"));
      if (present !== wanted) ops.push({ kind: present === null ? "add" : "update", name });
    }
    for (const name of installed) {
      if (!available.includes(name) || !isSelected(selection, name)) ops.push({ kind: "delete", name });
    }
    const state = installed.length === 0 ? "not-installed" : ops.length > 0 ? "drift" : "up-to-date";
    return { state, ops, available, installed, selection };
  }
}

function isSelected(selection: AgentSkillSelection, name: string): boolean {
  return selection.mode === "all" || selection.skills.includes(name);
}
