import type { PayloadOf } from "@/client/message-types";
import { workspaceLabelKey } from "@/protocol/workspace-labels";
import type { WorkspaceLabelSyncCursor } from "@/protocol/workspace-messages";
import type { WorkspaceLabelDefinition } from "@/protocol/workspace-records";

export const byLabelName = (a: WorkspaceLabelDefinition, b: WorkspaceLabelDefinition) => a.name.localeCompare(b.name);

/** One host's labels, as far as the host has told them. */
export class HostWorkspaceLabelReplica {
  readonly #labels = new Map<string, WorkspaceLabelDefinition>();
  #cursor: WorkspaceLabelSyncCursor | undefined;

  /** With the labels that were known last, until the host tells its own. */
  constructor(labels: readonly WorkspaceLabelDefinition[] = []) {
    for (const label of labels) this.#labels.set(workspaceLabelKey(label.name), label);
  }

  /** The labels by name, and from where the host is to go on telling. */
  snapshot(): { labels: WorkspaceLabelDefinition[]; cursor: WorkspaceLabelSyncCursor | undefined } {
    return { labels: [...this.#labels.values()].toSorted(byLabelName), cursor: this.#cursor };
  }

  applyList({ labels, sync }: Pick<PayloadOf<"workspace.label.list.response">, "labels" | "sync">): void {
    const { mode, generation, headSeq, removals } = sync;
    // An update has overtaken the answer.
    if (generation === this.#cursor?.generation && headSeq < this.#cursor.afterSeq) return;
    if (mode === "snapshot") this.#labels.clear();
    for (const { name } of removals) this.#labels.delete(workspaceLabelKey(name));
    for (const label of labels) this.#labels.set(workspaceLabelKey(label.name), label);
    this.#cursor = { generation, afterSeq: headSeq };
  }

  /** False when something that came before this update is missing: then the host has to be asked. */
  applyUpdate(update: PayloadOf<"workspace.label.update">): boolean {
    const { generation, seq } = update;
    if (generation !== this.#cursor?.generation || seq > this.#cursor.afterSeq + 1) return false;
    if (seq <= this.#cursor.afterSeq) return true;
    const gone = update.kind === "remove" ? update.name : update.previousName;
    if (gone !== undefined) this.#labels.delete(workspaceLabelKey(gone));
    if (update.kind === "upsert") this.#labels.set(workspaceLabelKey(update.label.name), update.label);
    this.#cursor = { generation, afterSeq: seq };
    return true;
  }
}
