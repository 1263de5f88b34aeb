import { toErrorMessage } from "@/base/error-message";
import type { DaemonClient } from "@/client/daemon-client";
import type { FieldsOf } from "@/client/message-types";
import { i18n } from "@/i18n/i18n";
import type { WorkspaceLabelDefinition } from "@/protocol/workspace-records";
import { HostWorkspaceLabelReplica } from "./host-workspace-label-replica";
import { useWorkspaceLabels } from "./use-workspace-labels";
import type { WorkspaceLabelHostState } from "./workspace-label-catalogs";

interface Connection {
  client: DaemonClient;
  replica: HostWorkspaceLabelReplica;
  release: () => void;
}

type OnHost<Request> = Request & { serverId: string };
type Assignment = FieldsOf<"workspace.label.assignment.set.request">;
type Change = FieldsOf<"workspace.label.update.request">;
type Named = FieldsOf<"workspace.label.delete.request">;

/** Keeps the labels of the connected hosts up to date, and sends them what the person changes. */
export class WorkspaceLabelsController {
  readonly #setHost: (host: WorkspaceLabelHostState) => void;
  /** A host's labels stay when it goes, and so does the point from which it goes on telling. */
  readonly #replicas = new Map<string, HostWorkspaceLabelReplica>();
  readonly #connections = new Map<string, Connection>();

  constructor(setHost: (host: WorkspaceLabelHostState) => void) {
    this.#setHost = setHost;
  }

  /** Takes what the device has kept of a host. The host's own word replaces it. */
  restore(serverId: string, labels: readonly WorkspaceLabelDefinition[]): void {
    if (this.#replicas.has(serverId)) return;
    this.#replicas.set(serverId, new HostWorkspaceLabelReplica(labels));
    this.#publish(serverId, "offline");
  }

  /** Resolves when the host's labels are there. */
  async connect(host: { serverId: string; client: DaemonClient; supportsWorkspaceLabels: boolean }): Promise<void> {
    const { serverId, client, supportsWorkspaceLabels } = host;
    if (supportsWorkspaceLabels && this.#connections.get(serverId)?.client === client) return this.refresh(serverId);
    this.disconnect(serverId);
    const replica = this.#replicas.get(serverId) ?? new HostWorkspaceLabelReplica();
    this.#replicas.set(serverId, replica);
    if (!supportsWorkspaceLabels) return this.#publish(serverId, "unsupported");

    const subscription = client.observeWorkspaceLabels();
    const release = () => void subscription.release().catch(() => {}); // The connection may be gone, and all with it.
    this.#connections.set(serverId, { client, replica, release });
    subscription.subscribe({
      snapshot: (list) => {
        replica.applyList(list);
        this.#publish(serverId, "online");
      },
      update: (message) => {
        if (message.type !== "workspace.label.update") return;
        if (replica.applyUpdate(message.payload)) this.#publish(serverId, "online");
        else void this.refresh(serverId).catch(() => {}); // The host's state shows the failure.
      },
      error: (error) => this.#publish(serverId, "online", error),
    });
    await subscription.ready;
  }

  /** The last known labels stay. */
  disconnect(serverId: string): void {
    this.#connections.get(serverId)?.release();
    this.#connections.delete(serverId);
    if (this.#replicas.has(serverId)) this.#publish(serverId, "offline");
  }

  async refresh(serverId: string): Promise<void> {
    const connection = this.#connections.get(serverId);
    if (!connection) return;
    const { client, replica } = connection;
    const isCurrent = () => this.#connections.get(serverId) === connection;
    try {
      const list = await client.listWorkspaceLabels({ sync: replica.snapshot().cursor });
      if (!isCurrent()) return;
      replica.applyList(list);
      this.#publish(serverId, "online");
    } catch (error) {
      if (isCurrent()) this.#publish(serverId, "online", error);
      throw error;
    }
  }

  /** A label that the host does not have yet is made. */
  setAssignment = ({ serverId, ...assignment }: OnHost<Assignment>) =>
    this.#request(serverId, (client) => client.setWorkspaceLabel(assignment));

  update = ({ serverId, ...change }: OnHost<Change>) =>
    this.#request(serverId, (client) => client.updateWorkspaceLabel(change));

  delete = ({ serverId, ...label }: OnHost<Named>) =>
    this.#request(serverId, (client) => client.deleteWorkspaceLabel(label));

  /** Tells how many workspaces would lose the label. */
  inspectDelete = ({ serverId, ...label }: OnHost<Named>) =>
    this.#request(serverId, (client) => client.inspectWorkspaceLabelDelete(label));

  /** What a request changes comes back as an update. After a refusal the list may be another than was thought. */
  async #request<Answer>(serverId: string, send: (client: DaemonClient) => Promise<Answer>): Promise<Answer> {
    const connection = this.#connections.get(serverId);
    if (!connection) throw new Error(i18n.t("workspaceLabels.manage.offline"));
    try {
      return await send(connection.client);
    } catch (error) {
      await this.refresh(serverId).catch(() => {});
      throw error;
    }
  }

  #publish(serverId: string, status: WorkspaceLabelHostState["status"], failure?: unknown): void {
    const labels = this.#replicas.get(serverId)?.snapshot().labels ?? [];
    const error = failure instanceof Error ? toErrorMessage(failure) : i18n.t("workspaceLabels.errors.load");
    this.#setHost({ serverId, labels, status, error: failure === undefined ? null : error });
  }
}

export const workspaceLabels = new WorkspaceLabelsController(useWorkspaceLabels.getState().setHost);
