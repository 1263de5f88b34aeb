import { join } from "node:path";
import { z } from "zod";
import { Listeners } from "../../src/base/listeners.ts";
import { normalizeWorkspaceLabelName, workspaceLabelKey } from "../../src/protocol/workspace-labels.ts";
import { WorkspaceLabelDefinitionSchema, type WorkspaceLabelDefinition } from "../../src/protocol/workspace-records.ts";
import { Directory } from "./directory.ts";
import { JsonFile } from "./json-file.ts";

const LabelFileSchema = z.object({
  labels: z.array(WorkspaceLabelDefinitionSchema),
  /** Label names by workspace id. */
  assigned: z.record(z.string(), z.array(z.string())),
});

/** The labels that there are, by name, and which workspaces have them. */
export class WorkspaceLabels {
  readonly catalog = new Directory<WorkspaceLabelDefinition>();
  /** Tells which workspace's labels have changed. */
  readonly assignments = new Listeners<string>();
  readonly #assigned = new Map<string, string[]>();
  readonly #file: JsonFile<typeof LabelFileSchema>;
  /** What the disk has. */
  #saved: z.infer<typeof LabelFileSchema>;

  static async open(home: string): Promise<WorkspaceLabels> {
    const file = new JsonFile(join(home, "workspace-labels.json"), LabelFileSchema);
    return new WorkspaceLabels(file, (await file.readIfSound()) ?? { labels: [], assigned: {} });
  }

  private constructor(file: JsonFile<typeof LabelFileSchema>, saved: z.infer<typeof LabelFileSchema>) {
    this.#file = file;
    this.#saved = saved;
    this.#takeUp(saved);
  }

  of(workspaceId: string): string[] {
    return this.#assigned.get(workspaceId) ?? [];
  }

  workspacesWith(name: string): string[] {
    return [...this.#assigned].flatMap(([workspaceId, names]) => (names.includes(name) ? [workspaceId] : []));
  }

  /** The label by its name, however that is written. */
  find(name: string): WorkspaceLabelDefinition {
    const label = this.#lookUp(name);
    if (!label) throw new Error(`There is no label "${name}".`);
    return label;
  }

  /** A label that is not there yet is made; one that is there keeps its colour. */
  async assign(
    workspaceId: string,
    wanted: WorkspaceLabelDefinition,
    assigned: boolean,
  ): Promise<WorkspaceLabelDefinition> {
    const known = assigned ? this.#lookUp(wanted.name) : this.find(wanted.name);
    const label = known ?? { ...wanted, name: cleanName(wanted.name) };
    if (!known) this.catalog.set(label.name, label);
    const others = this.of(workspaceId).filter((name) => name !== label.name);
    this.#setAssigned(workspaceId, assigned ? [...others, label.name] : others);
    await this.#save();
    return label;
  }

  /** For a workspace that is gone. The labels themselves stay. */
  async forget(workspaceId: string): Promise<void> {
    if (this.#assigned.delete(workspaceId)) await this.#save();
  }

  async update(name: string, change: Partial<WorkspaceLabelDefinition>): Promise<WorkspaceLabelDefinition> {
    const before = this.find(name);
    const label = {
      name: change.name === undefined ? before.name : cleanName(change.name),
      color: change.color ?? before.color,
    };
    const taken = this.#lookUp(label.name);
    if (taken && taken !== before) throw new Error(`There is a label "${taken.name}" already.`);
    if (label.name === before.name) this.catalog.set(label.name, label);
    else this.catalog.rename(before.name, label.name, label);
    this.#replaceAssigned(before.name, [label.name]);
    await this.#save();
    return label;
  }

  async delete(name: string): Promise<void> {
    const label = this.find(name);
    this.catalog.delete(label.name);
    this.#replaceAssigned(label.name, []);
    await this.#save();
  }

  #lookUp(name: string): WorkspaceLabelDefinition | undefined {
    const key = workspaceLabelKey(name);
    return this.catalog.entries.find((label) => workspaceLabelKey(label.name) === key);
  }

  #replaceAssigned(name: string, replacement: string[]): void {
    for (const workspaceId of this.workspacesWith(name)) {
      this.#setAssigned(
        workspaceId,
        this.of(workspaceId).flatMap((other) => (other === name ? replacement : other)),
      );
    }
  }

  #setAssigned(workspaceId: string, names: string[]): void {
    this.#assigned.set(workspaceId, names);
    this.assignments.call(workspaceId);
  }

  /** What can't be written is taken back. */
  async #save(): Promise<void> {
    const labels = { labels: this.catalog.entries, assigned: Object.fromEntries(this.#assigned) };
    try {
      await this.#file.write(labels);
      this.#saved = labels;
    } catch (error) {
      this.#takeUp(this.#saved);
      throw error;
    }
  }

  #takeUp({ labels, assigned }: z.infer<typeof LabelFileSchema>): void {
    for (const { name } of this.catalog.entries) {
      if (!labels.some((label) => label.name === name)) this.catalog.delete(name);
    }
    for (const label of labels) if (this.catalog.get(label.name) !== label) this.catalog.set(label.name, label);
    for (const id of new Set([...this.#assigned.keys(), ...Object.keys(assigned)])) {
      if (this.#assigned.get(id) !== assigned[id]) this.#setAssigned(id, assigned[id] ?? []);
    }
  }
}

function cleanName(text: string): string {
  const name = normalizeWorkspaceLabelName(text);
  if (!name) throw new Error("A label needs a name.");
  return name;
}
