import { dequal } from "dequal";
import { z } from "zod";
import { readValidatedJson, type KeyValueStore } from "@/base/key-value-store";
import { WorkspaceLabelDefinitionSchema } from "@/protocol/workspace-records";
import { useWorkspaceLabels } from "./use-workspace-labels";
import { workspaceLabels } from "./workspace-labels-controller";

const STORAGE_KEY = "@ruvak:workspace-labels";

/** By server id. */
const KeptLabelsSchema = z.record(z.string(), z.array(WorkspaceLabelDefinitionSchema));

/**
 * Brings back the labels that these hosts had last, and keeps what they tell from now on. Without them the labelled rows
 * of the sidebar would grow when their host answers, and push the others down. Never fails.
 */
export async function keepWorkspaceLabels(storage: KeyValueStore, serverIds: readonly string[]): Promise<void> {
  const stored = await readValidatedJson(storage, STORAGE_KEY, KeptLabelsSchema).catch(() => null);
  let kept = Object.fromEntries(Object.entries(stored ?? {}).filter(([serverId]) => serverIds.includes(serverId)));
  for (const [serverId, labels] of Object.entries(kept)) workspaceLabels.restore(serverId, labels);

  useWorkspaceLabels.subscribe(({ hosts }) => {
    const told = [...hosts.values()].filter(({ status, error }) => status === "online" && error === null);
    const next = { ...kept, ...Object.fromEntries(told.map(({ serverId, labels }) => [serverId, labels])) };
    if (dequal(next, kept)) return;
    kept = next;
    storage.setItem(STORAGE_KEY, JSON.stringify(kept)).catch(() => {}); // The hosts have them too.
  });
}
