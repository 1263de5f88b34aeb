/*
 * Gives a plugin its settings as one state: what is stored, whether a change is being saved, and
 * why the last one failed. Reads go through the query cache, writes through RPC, and a saved
 * result is put into the cache in place of another read. Each change names the revision it is
 * based on, so the revision from the last read or write must be carried along.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { ZodError, type z } from "zod";
import { settingsRpc, type PluginSettingsDefinition } from "@/protocol/plugin-sdk";
import type { SettingsReadResult, SettingsWriteResult } from "@/protocol/plugin-settings";
import { useReplicaQuery } from "@/replica/server-data/use-server-data";
import { useRpc } from "./client-hooks";
import { pluginSettingsKey } from "./plugin-settings-key";

/**
 * An invalid state still has its revision, from which a reset or a new save can start. While
 * loading or after an error there is none.
 */
type Stored<Values> =
  | { status: "loading" }
  | { status: "error"; error: string }
  | { status: "invalid"; revision: string; error: string }
  | { status: "ready"; revision: string; values: Values };

export type PluginSettingsState<Schema extends z.ZodType> = Stored<z.output<Schema>> & {
  saving: boolean;
  /** Why the last change was not saved. */
  saveError: string | null;
  /** `revision` is the one that the change is based on. Gives false when it was not saved. */
  save: (values: z.input<Schema>, revision: string) => Promise<boolean>;
  /**
   * Also gives false, without asking the host, when nothing has been read yet.
   */
  reset: () => Promise<boolean>;
  reload: () => Promise<void>;
};

/** Reads and changes settings of the plugin that lie on its host. */
export function useSettings<Schema extends z.ZodType>({
  id,
  schema,
}: PluginSettingsDefinition<Schema>): PluginSettingsState<Schema> {
  const queryClient = useQueryClient();
  const queryKey = pluginSettingsKey(id);
  const rpc = settingsRpc(id);
  const read = useRpc(rpc.read);
  const write = useRpc(rpc.write);
  const writeDefaults = useRpc(rpc.reset);
  const query = useReplicaQuery<SettingsReadResult>({ queryKey, queryFn: () => read({}), retry: false });

  // No mutation of the query cache: that knows of the latest change alone, and of none after a `reload`.
  const [changesUnderWay, setChangesUnderWay] = useState(0);
  const [saveError, setSaveError] = useState<string | null>(null);

  async function store(change: () => Promise<SettingsWriteResult>): Promise<void> {
    const result = await change();
    // A refused write becomes an error here, before the cache is touched, so the values held stay
    // as they were.
    if (result.status !== "saved") throw new Error(result.error);
    // A read that is under way would bring back what was there before.
    await queryClient.cancelQueries({ queryKey });
    // Turns the write's answer into the shape of a read. Its new revision is then the base of the
    // next change.
    queryClient.setQueryData<SettingsReadResult>(queryKey, { ...result, status: "ready" });
  }
  // Does not reject when a change fails: the failure becomes text for `saveError`, and the result
  // is false. The test is against null, so an error with an empty message still counts.
  async function perform(change: () => Promise<SettingsWriteResult>): Promise<boolean> {
    setSaveError(null);
    // A count and not a flag: of two changes under way, the first to end leaves 1, and `saving`
    // stays true.
    setChangesUnderWay((count) => count + 1);
    const failure = await store(change).then(() => null, toMessage);
    setChangesUnderWay((count) => count - 1);
    if (failure !== null) setSaveError(failure);
    return failure === null;
  }

  return {
    ...describeStored(query, schema),
    saving: changesUnderWay > 0,
    saveError,
    // Parsing happens inside the change, so values that the schema refuses end up in `saveError`
    // like any other failure, and nothing is sent.
    save: (values, revision) => perform(async () => write({ revision, values: await schema.parseAsync(values) })),
    async reset() {
      // Taken from the cache at the moment of the call, not from the render, so a reset right
      // after a save has the newest revision.
      const held = queryClient.getQueryData<SettingsReadResult>(queryKey);
      return held !== undefined && perform(() => writeDefaults({ revision: held.revision }));
    },
    async reload() {
      setSaveError(null);
      await query.refetch();
    },
  };
}

function describeStored<Schema extends z.ZodType>(
  { data, error }: { data: SettingsReadResult | undefined; error: Error | null },
  schema: Schema,
): Stored<z.output<Schema>> {
  // Goes before the data: when a later read fails, the error is shown even if older values are
  // held.
  if (error) return { status: "error", error: toMessage(error) };
  if (!data) return { status: "loading" };
  if (data.status === "invalid") return data;
  const { revision, values } = data;
  // What the host calls ready is checked once more against the plugin's own schema, and what the
  // plugin sees is the parsed output. Values that don't fit become invalid but keep their
  // revision.
  const parsed = schema.safeParse(values);
  return parsed.success
    ? { status: "ready", revision, values: parsed.data }
    : { status: "invalid", revision, error: parsed.error.message };
}

function toMessage(error: unknown): string {
  // One line for each issue: "Too short" and "Required" give two lines.
  if (error instanceof ZodError) return error.issues.map(({ message }) => message).join("\n");
  return error instanceof Error ? error.message : String(error);
}
