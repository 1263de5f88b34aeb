/*
 * Brings a host's projects and workspaces into the replica and keeps them current from the updates
 * that follow. A refresh opens a transaction, subscribes, fetches both lists, and commits them
 * together with the updates that arrived meanwhile. Outside a transaction, updates go straight to
 * the replica and move the cursors, which tell a later refresh where to start. A newer refresh
 * takes over from an older one, which then ends with an error.
 */
import { toErrorMessage } from "@/base/error-message";
import type { PayloadOf } from "@/client/message-types";
import { hostSupportsFeature } from "@/protocol/server-info";
import {
  normalizeProjectDescriptor,
  normalizeWorkspaceDescriptor,
  type ProjectDescriptor,
  type WorkspaceDescriptor,
} from "@/session/workspace-descriptors";
import type { DirectoryCursors } from "./directory-cursors";
import { DirectoryRefreshSupersededError, type DirectoryLink } from "./directory-link";
import { DirectoryTransactions } from "./directory-transactions";
import {
  endSubscription,
  fetchPages,
  PAGE_LIMIT,
  readSync,
  replaceSubscription,
  type ListSubscription,
  type ListSync,
} from "./fetched-list";
import { findArchivedUnnoticed } from "./workspace-archive-pending";
import type { WorkspaceDirectory, WorkspaceDirectoryDelta } from "./workspace-directory";
import type { WorkspaceDirectoryReplica } from "./workspace-directory-replica";

/** How it stands with the host's list of workspaces. */
export interface WorkspaceListStatus {
  /** Null once the list has come. */
  markWorkspaces(error: string | null): void;
}

interface WorkspaceListOptions {
  status: WorkspaceListStatus;
  replica: WorkspaceDirectoryReplica;
  cursors: DirectoryCursors;
  restoreCached: () => Promise<void>;
}

interface FetchedProjects extends ListSync {
  projects: PayloadOf<"project.list.response">["projects"];
}

/** For hosts that do not list their projects. */
function describeProjectOf(workspace: WorkspaceDescriptor): ProjectDescriptor {
  const { projectId, projectDisplayName, projectCustomName, projectRootPath, projectKind } = workspace;
  // A workspace carries no project key or icon revision, so these stay null.
  return {
    projectId,
    projectKey: null,
    projectDisplayName,
    projectCustomName,
    projectCustomIconRevision: null,
    projectRootPath,
    projectKind,
  };
}

/** Fetches a host's projects and workspaces, and follows them from then on. */
export class WorkspaceList {
  readonly #options: WorkspaceListOptions;
  /**
   * While a refresh is open, updates are held here, since the list being fetched would otherwise
   * be laid over newer news.
   */
  readonly #transactions = new DirectoryTransactions<WorkspaceDirectoryDelta>();
  #workspaces: ListSubscription | undefined;
  /** Tells of projects and scripts. */
  #events: ListSubscription | undefined;

  constructor(options: WorkspaceListOptions) {
    this.#options = options;
  }

  /** Resolves with whether the host told a whole list. */
  async refresh(link: DirectoryLink): Promise<boolean> {
    const { replica, cursors, status, restoreCached } = this.#options;
    const transaction = this.#transactions.begin();
    // Runs after the awaits, as the session may have ended or a newer refresh begun in the
    // meantime.
    const check = () => {
      if (link.session && this.#transactions.isCurrent(transaction)) return;
      throw new DirectoryRefreshSupersededError("workspace fetch no longer current");
    };
    try {
      // The feature checks below read the server info, so nothing is asked before it is there.
      await link.waitForSession(({ serverInfo }) => serverInfo !== null);
      // The requests read their starting points from the cursors only after this.
      await restoreCached();
      check();
      // Following starts before the projects are fetched, so that a change during the fetch is
      // held back and not missed.
      this.#followEvents(link);
      const projects = await this.#fetchProjects(link);
      check();
      const pages = await this.#fetchWorkspaces(link, check);
      check();
      // From here to the commit nothing is awaited, so no update can slip in between the held ones
      // and the list.
      const deltas = this.#transactions.end();

      const { isWhole, removedIds, cursor } = readSync(pages);
      const directory = this.#merge(pages, isWhole, projects);
      // A whole list does not name what is gone, so that is worked out from its workspaces; a list
      // of changes names the removed ids itself.
      const goneIds = isWhole ? findArchivedUnnoticed(link.serverId, directory.workspaces) : removedIds;
      const removals = goneIds.map((id) => ({ kind: "remove" as const, id }));
      replica.commitSnapshot(directory, [...removals, ...deltas]);
      cursors.complete("workspaces", cursor);
      if (projects) cursors.complete("projects", projects.cursor);
      // Held updates have not moved the cursors yet. They do so after `complete` has set these to
      // the point of the lists.
      for (const delta of deltas) this.#moveCursor(delta);
      status.markWorkspaces(null);
      return isWhole || projects?.isWhole === true;
    } catch (error) {
      // When a newer refresh has begun, the open transaction is its own, and ending it here would
      // release its updates too early.
      if (this.#transactions.isCurrent(transaction)) {
        this.abort();
        // A lost line shows as such.
        const isRefused = link.isOpen && !(error instanceof DirectoryRefreshSupersededError);
        if (isRefused) status.markWorkspaces(toErrorMessage(error));
      }
      throw error;
    }
  }

  /** What an unfinished refresh held back counts all the same. */
  abort(): void {
    // The updates reach the replica but do not move the cursors, unlike those of a refresh that
    // completes.
    for (const delta of this.#transactions.end()) this.#options.replica.applyDelta(delta);
  }

  release(): void {
    endSubscription(this.#workspaces);
    endSubscription(this.#events);
    // Clearing `#events` matters, because `#followEvents` does nothing while it is set.
    this.#workspaces = undefined;
    this.#events = undefined;
  }

  async #fetchProjects({ client, session }: DirectoryLink): Promise<FetchedProjects | undefined> {
    // Undefined is not the same as an empty list: it makes `#merge` describe the projects from
    // their workspaces.
    if (!hostSupportsFeature(session?.serverInfo, "projectList")) return undefined;
    const answer = await client.listProjects({ sync: this.#startingPoint(session, "projects") });
    return { projects: answer.projects, ...readSync([answer]) };
  }

  #fetchWorkspaces({ client, session }: DirectoryLink, check: () => void) {
    const { cursors } = this.#options;
    // The first page and the later ones share this query, so they agree in order and starting
    // point.
    const query = {
      sort: [{ key: "activity_at" as const, direction: "desc" as const }],
      sync: this.#startingPoint(session, "workspaces"),
    };
    cursors.interrupt("workspaces");
    const subscription = client.observeWorkspaces({ ...query, page: { limit: PAGE_LIMIT } });
    this.#workspaces = replaceSubscription(this.#workspaces, subscription);
    subscription.subscribe({
      snapshot: () => cursors.interrupt("workspaces"), // A second snapshot means that the line was cut in between.
      update: (message) => {
        if (message.type === "workspace_update") this.#receive(message.payload);
      },
    });
    // The first page comes with the subscription itself, and only the rest are fetched one by one.
    return fetchPages(subscription.ready, (page) => client.fetchWorkspaces({ ...query, page }), check);
  }

  #followEvents({ client }: DirectoryLink): void {
    // One subscription serves all refreshes until `release`, whereas that for workspaces is
    // replaced each time.
    if (this.#events) return;
    const { cursors } = this.#options;
    cursors.interrupt("projects");
    this.#events = client.observeEvents(["project.update", "script_status_update"]);
    this.#events.subscribe({
      snapshot: () => cursors.interrupt("projects"),
      update: (message) => {
        if (message.type === "project.update") this.#receive(message.payload);
        if (message.type === "script_status_update") this.#receive({ kind: "script_status", update: message.payload });
      },
    });
  }

  /** From where a host that can do so tells only what is new. */
  #startingPoint(session: DirectoryLink["session"], list: "projects" | "workspaces") {
    const canSync = hostSupportsFeature(session?.serverInfo, "directorySync");
    // A host that can sync gets an empty object when there is no checkpoint yet; one that cannot
    // gets undefined.
    return canSync ? (this.#options.cursors.checkpoint[list] ?? {}) : undefined;
  }

  #merge(
    pages: PayloadOf<"fetch_workspaces_response">[],
    isWhole: boolean,
    listed: FetchedProjects | undefined,
  ): WorkspaceDirectory {
    const held = this.#options.replica.snapshot();
    // A whole list starts from nothing, so workspaces it leaves out disappear. Changes are laid
    // over what is held.
    const workspaces = new Map(isWhole ? [] : held.workspaces);
    for (const entry of pages.flatMap(({ entries }) => entries)) {
      const workspace = normalizeWorkspaceDescriptor(entry);
      workspaces.set(workspace.id, workspace);
    }

    const projects = new Map(listed?.isWhole ? [] : held.projects);
    const told = [...(listed?.projects ?? []), ...pages.flatMap(({ emptyProjects }) => emptyProjects)];
    for (const project of told) projects.set(project.projectId, normalizeProjectDescriptor(project));
    // Removals come last, so they also win over a project that the pages list as empty.
    for (const projectId of listed?.removedIds ?? []) projects.delete(projectId);
    if (!listed) {
      for (const workspace of workspaces.values()) {
        // Only gaps are filled: a known project keeps its fuller description, and of two
        // workspaces in an unknown one, the first describes it.
        if (!projects.has(workspace.projectId)) projects.set(workspace.projectId, describeProjectOf(workspace));
      }
    }
    return { workspaces, projects };
  }

  #receive(delta: WorkspaceDirectoryDelta): void {
    // A held update must not move the cursor yet, as the refresh may still fail.
    if (this.#transactions.record(delta)) return;
    this.#options.replica.applyDelta(delta);
    this.#moveCursor(delta);
  }

  #moveCursor(delta: WorkspaceDirectoryDelta): void {
    if (delta.kind === "script_status") return;
    // The kind does not tell the lists apart, but the fields do: `{ kind: "remove", id }` has
    // neither of these and so counts for workspaces.
    const isOfProject = "project" in delta || "projectId" in delta;
    this.#options.cursors.follow(isOfProject ? "projects" : "workspaces", delta);
  }
}
