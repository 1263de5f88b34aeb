/*
 * Lists, creates and drives the terminals of a daemon. Both creating a terminal and naming a known
 * one lead to a ref, which holds an id and the last record seen of it. Requests use the id alone,
 * so a ref works without a record. What the daemon says of terminals is parsed before it is handed
 * out.
 */
import { z } from "zod";
import type { DaemonClient } from "../daemon-client.ts";
import { requireFeature } from "../operations/require-feature.ts";

const TerminalSchema = z.object({ id: z.string(), workspaceId: z.string(), cwd: z.string(), name: z.string() });
export type RuvakTerminal = z.infer<typeof TerminalSchema>;

/**
 * Index 3 is the last argument that `create` passes to `createTerminal`, after directory, name and
 * request id.
 */
type CreateFields = NonNullable<Parameters<DaemonClient["createTerminal"]>[3]>;
export type RuvakTerminalOptions = CreateFields & { cwd?: string; name?: string; requestId?: string };
interface ListOptions {
  cwd?: string;
  workspaceId?: string;
  requestId?: string;
}

/**
 * Names match exactly, case included: `["ls", "Enter"]` is written as "ls" and a carriage return,
 * three characters, while "enter" is typed as a word. A map, unlike a plain object, does not find
 * inherited names such as "constructor".
 */
const keys = new Map(
  Object.entries({
    Enter: "\r",
    Tab: "\t",
    Escape: "\x1b",
    Space: " ",
    BSpace: "\x7f",
    "C-a": "\x01",
    "C-c": "\x03",
    "C-d": "\x04",
    "C-e": "\x05",
    "C-l": "\f",
    "C-z": "\x1a",
  }),
);

/** A daemon's terminals, for plugins. */
export function createTerminalActions(
  client: DaemonClient,
  findDirectory: (workspaceId: string) => Promise<string | null>,
) {
  // Called before every request in this file, since the connection and the daemon behind it can
  // change while a ref is kept.
  function requireHost(): void {
    client.ensureConnected();
    const host = { serverInfo: client.getLastServerInfoMessage() };
    requireFeature(host, "workspaceTerminals", "use workspace terminals through the SDK");
  }

  async function list({ cwd, workspaceId, requestId: id }: ListOptions = {}) {
    requireHost();
    const { terminals, requestId } = await client.listTerminals(cwd, id, { workspaceId });
    // One entry that breaks the schema makes the whole call throw. Fields that the schema does not
    // name are dropped.
    return { entries: z.array(TerminalSchema).parse(terminals), requestId };
  }

  /** A terminal by its id, or with the record that is known of it. */
  function ref(terminal: string | RuvakTerminal) {
    const id = typeof terminal === "string" ? terminal : terminal.id;
    let known = typeof terminal === "string" ? null : terminal;

    function write(data: string): number {
      requireHost();
      client.sendTerminalInput(id, { type: "input", data });
      // Counts UTF-16 units, not bytes, and says nothing of whether the terminal has got them.
      return data.length;
    }
    return {
      id,
      current: () => known,
      async refresh(options?: ListOptions): Promise<RuvakTerminal | null> {
        // The options narrow the search: a terminal outside the given folder or workspace counts
        // as not found, and its record is forgotten.
        const { entries } = await list(options);
        known = entries.find((entry) => entry.id === id) ?? null;
        return known;
      },
      write,
      /** Names of keys, as in "C-c" and "Enter"; everything else is typed as it stands. */
      sendKeys: (tokens: readonly string[]) => write(tokens.map((token) => keys.get(token) ?? token).join("")),
      async capture({
        requestId,
        ...options
      }: NonNullable<Parameters<DaemonClient["captureTerminal"]>[1]> & { requestId?: string } = {}) {
        requireHost();
        return client.captureTerminal(id, options, requestId);
      },
      async kill(requestId?: string): Promise<void> {
        requireHost();
        const { success } = await client.killTerminal(id, requestId);
        // Thrown before the record is cleared, so a terminal that was not killed keeps it.
        if (!success) throw new Error(`Failed to kill terminal ${id}`);
        known = null;
      },
    };
  }

  return {
    list,
    ref,
    /** Where no folder is named, it opens in that of its workspace. */
    async create({ workspaceId, cwd, name, requestId, ...further }: RuvakTerminalOptions) {
      requireHost();
      if (!workspaceId) throw new Error("workspaceId is required");
      // Only a missing `cwd` leads to the lookup, which may cost requests of its own.
      const directory = cwd ?? (await findDirectory(workspaceId));
      if (!directory) throw new Error(`Workspace ${workspaceId} is not active or has no available directory`);
      const { terminal, error } = await client.createTerminal(directory, name, requestId, { ...further, workspaceId });
      // With `||`, an empty error text gives way to the general one.
      if (error || !terminal) throw new Error(error || "The daemon did not create a terminal");
      return ref(TerminalSchema.parse(terminal));
    },
  };
}
