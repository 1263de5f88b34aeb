/*
 * Lists, opens, creates and archives workspaces, and wraps each one in a ref that keeps the last
 * record known of it. Subscribed lists feed the daemon's updates into one set of listeners, shared
 * by the general `subscribe` and that of each ref. A ref hands its agents and terminals on to the
 * other APIs, with its own workspace id filled in.
 */
import { Listeners } from "../../base/listeners.ts";
import type { DaemonClient } from "../daemon-client.ts";
import type { PayloadOf } from "../message-types.ts";
import { readyOrReleased } from "../operations/ready-or-released.ts";
import type { createAgentApi } from "./agent-api.ts";
import { toDaemonAgentCreateOptions, type RuvakAgentOptions } from "./agent-options.ts";
import { describeOwned, type ApiLifetime } from "./api-lifetime.ts";
import { createTerminalActions, type RuvakTerminalOptions } from "./terminal-api.ts";

type WorkspaceUpdate = PayloadOf<"workspace_update">;
type Workspace = PayloadOf<"fetch_workspaces_response">["entries"][number];
type ListOptions = NonNullable<Parameters<DaemonClient["fetchWorkspaces"]>[0]> & {
  subscribe?: { subscriptionId?: string };
};
type CreateOptions = Omit<Parameters<DaemonClient["createWorkspace"]>[0], "agent"> & { agent?: RuvakAgentOptions };

/**
 * The most entries that `refresh` asks for in one request.
 */
const PAGE_SIZE = 200;

/** A daemon's workspaces, and the terminals in them, for plugins. */
export function createWorkspaceApi(
  client: DaemonClient,
  lifetime: ApiLifetime,
  agents: ReturnType<typeof createAgentApi>,
) {
  // An error from a listener is logged here instead of being thrown to whoever delivers the
  // update.
  const updates = new Listeners<WorkspaceUpdate>((error) => console.error("A listener to workspaces failed", error));
  // The terminal API only needs a folder for an id. Each lookup makes a new ref, so it asks the
  // daemon and does not rely on an older record.
  const terminals = createTerminalActions(
    client,
    async (workspaceId) => (await ref(workspaceId).refresh())?.workspaceDirectory ?? null,
  );

  function subscribe(listener: (update: WorkspaceUpdate) => void): () => void {
    // Listening by itself asks nothing of the daemon: updates arrive through lists that were made
    // with `subscribe`.
    lifetime.requireLive();
    return updates.add(listener);
  }

  /** With `subscribe`, everyone who listens to workspaces hears of the changes that follow. */
  async function list({ subscribe: wanted, ...options }: ListOptions = {}) {
    if (!wanted) return client.fetchWorkspaces(options);
    // Thrown before anything is opened, so there is nothing to release.
    if (wanted.subscriptionId !== undefined) throw new Error("Subscription IDs are assigned by the host");
    const subscription = describeOwned(lifetime.own(() => client.observeWorkspaces(options)));
    // Attached before waiting for readiness, so that an update that comes meanwhile is not missed.
    subscription.subscribe({
      snapshot() {},
      update(message) {
        if (message.type === "workspace_update") updates.call(message.payload);
      },
    });
    // The caller gets the subscription along with the first entries, and can release it before the
    // API is disposed.
    return { ...(await readyOrReleased(subscription)), subscription };
  }

  /** A workspace by its id, or with the record that is known of it. */
  function ref(workspace: string | Workspace) {
    const id = typeof workspace === "string" ? workspace : workspace.id;
    let known = typeof workspace === "string" ? null : workspace;

    /** Null when the host has no such workspace any more. */
    async function refresh({ requestId }: { requestId?: string } = {}): Promise<Workspace | null> {
      let found: Workspace | undefined;
      let cursor: string | undefined;
      do {
        // Only the first page carries the caller's request id, so that no two requests share it.
        const isFirst = cursor === undefined;
        const options = { page: { limit: PAGE_SIZE, cursor }, ...(isFirst && { requestId }) };
        const { entries, pageInfo } = await client.fetchWorkspaces(options);
        // Pages are read until the id turns up or no cursor is left. With full pages, the 430th
        // workspace is found by the third request.
        found = entries.find((entry) => entry.id === id);
        cursor = pageInfo.nextCursor ?? undefined;
      } while (!found && cursor !== undefined);
      // Reached only when all requests succeeded: a failed one throws and leaves the earlier
      // record in place.
      known = found ?? null;
      return known;
    }

    return {
      id,
      current: () => known,
      refresh,
      subscribe: (listener: (update: WorkspaceUpdate) => void) =>
        subscribe((update) => {
          // An upsert carries the whole workspace, other kinds only its id. Updates of other
          // workspaces stop here.
          if ((update.kind === "upsert" ? update.workspace.id : update.id) !== id) return;
          // Set before the listener is called, so that `current` and the getters already show the
          // new record to it.
          if (update.kind === "upsert") known = update.workspace;
          listener(update);
        }),
      // The known record keeps the old name until an update or a refresh brings a new one.
      setTitle: (title: string | null, requestId?: string) => client.setWorkspaceTitle(id, title, requestId),
      async archive(requestId?: string) {
        const result = await client.archiveWorkspace(id, requestId);
        // A copy, because the record may also be in the hands of the caller or of other listeners.
        if (known) known = { ...known, archivingAt: result.archivedAt };
        return result;
      },
      agents: {
        /** An agent that works in this workspace. */
        async create(options: Omit<RuvakAgentOptions, "cwd">) {
          // A known record is used without asking again; only a ref made from a bare id has to
          // fetch first.
          const cwd = (known ?? (await refresh()))?.workspaceDirectory;
          if (!cwd) throw new Error(`Workspace ${id} has no available directory`);
          const binding = { workspaceId: id, cwd };
          return agents.ref(await client.createAgent(toDaemonAgentCreateOptions(options, binding)));
        },
      },
      terminals: {
        // The id comes last, so that options cannot point to another workspace.
        create: (options?: Omit<RuvakTerminalOptions, "workspaceId">) =>
          terminals.create({ ...options, workspaceId: id }),
        list: (options?: { cwd?: string; requestId?: string }) => terminals.list({ ...options, workspaceId: id }),
      },

      // Null as long as no record is known.
      get projectId() {
        // Read anew at each access, so it follows the record. Spreading a ref into another object
        // would freeze the value.
        return known?.projectId ?? null;
      },
      get directory() {
        return known?.workspaceDirectory ?? null;
      },
      get name() {
        return known?.name ?? null;
      },
      get status() {
        return known?.status ?? null;
      },
    };
  }

  const workspaces = {
    list,
    ref,
    subscribe,
    async open(place: string | { cwd: string; requestId?: string }, id?: string) {
      // The second argument counts only beside a plain path; an object brings its own request id.
      const { cwd, requestId } = typeof place === "string" ? { cwd: place, requestId: id } : place;
      const { workspace, error } = await client.openProject(cwd, requestId);
      if (error || !workspace) throw new Error(error || `The daemon did not open a workspace for ${cwd}`);
      return ref(workspace);
    },
    async create({ requestId, agent, ...options }: CreateOptions) {
      const { source } = options;
      // The two kinds of source name their folder differently.
      const folder = source.kind === "directory" ? source.path : source.cwd;
      // An agent without a folder starts in that of the source: for a directory source with path
      // "/a", its `cwd` becomes "/a".
      const first = agent && toDaemonAgentCreateOptions({ ...agent, cwd: agent.cwd ?? folder });
      // The agent was taken out of the options above, so only the converted one can be sent, and
      // no `agent` key when there is none.
      const wanted = { ...options, ...(first && { agent: first }) };
      const { workspace, error } = await client.createWorkspace(wanted, requestId);
      if (error || !workspace) throw new Error(error || "The daemon did not create a workspace");
      return ref(workspace);
    },
    // Unlike `archive` on a ref, this changes no known record.
    archive: (workspace: string | { id: string }, requestId?: string) =>
      client.archiveWorkspace(typeof workspace === "string" ? workspace : workspace.id, requestId),
  };
  return { workspaces, terminals };
}
