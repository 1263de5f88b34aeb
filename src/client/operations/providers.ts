import {
  normalizeListProviderModelsPayload,
  normalizeProvidersSnapshotPayload,
} from "../../protocol/provider-snapshot.ts";
import type { DraftCommandConfig } from "../../protocol/provider-messages.ts";
import type { ClientCore } from "../client-core.ts";
import type { FieldsOf } from "../message-types.ts";
import type { RequestOptions } from "../requests/requests.ts";
import { readAgentTarget, type AgentTarget } from "./agent-target.ts";
import { createAsk } from "./ask.ts";

type Id = Pick<RequestOptions, "requestId">;
type Place = Id & { cwd?: string };
type SnapshotQuery = Id & FieldsOf<"get_providers_snapshot_request">;

// The daemon may have to start a provider's own program, and some are slow to answer.
const LISTING_TIMEOUT_MS = 90_000;
const REFRESH_TIMEOUT_MS = 120_000;
const DIAGNOSTIC_TIMEOUT_MS = 180_000;

/** What a host's providers offer. A failure that the daemon reports is in the answer's `error`. */
export function providerOperations({ keepsWireSnapshots, requests }: ClientCore) {
  const ask = createAsk(requests);

  /** The snapshot as the daemon sent it. */
  async function requestProvidersSnapshot({ requestId, ...query }: SnapshotQuery = {}) {
    return ask({ type: "get_providers_snapshot_request", ...query }, requestId);
  }

  return {
    requestProvidersSnapshot,
    /** With every entry written out, unless the client keeps snapshots as they come. */
    getProvidersSnapshot: async (query?: SnapshotQuery) =>
      normalizeProvidersSnapshotPayload(await requestProvidersSnapshot(query), !keepsWireSnapshots),
    /** Resolves as soon as the daemon has begun: the new snapshot comes as a push. */
    refreshProvidersSnapshot: async ({
      requestId,
      ...query
    }: Id & FieldsOf<"refresh_providers_snapshot_request"> = {}) =>
      ask({ type: "refresh_providers_snapshot_request", ...query }, requestId, REFRESH_TIMEOUT_MS),

    async listProviderModels(provider: string, { requestId, cwd }: Place = {}) {
      const request = { type: "list_provider_models_request" as const, provider, cwd };
      return normalizeListProviderModelsPayload(await ask(request, requestId, LISTING_TIMEOUT_MS));
    },
    listProviderModes: async (provider: string, { requestId, cwd }: Place = {}) =>
      ask({ type: "list_provider_modes_request", provider, cwd }, requestId, LISTING_TIMEOUT_MS),
    listProviderFeatures: async (draftConfig: DraftCommandConfig, { requestId }: Id = {}) =>
      ask({ type: "list_provider_features_request", draftConfig }, requestId, LISTING_TIMEOUT_MS),
    listAvailableProviders: async ({ requestId }: Id = {}) =>
      ask({ type: "list_available_providers_request" }, requestId),
    listProviderUsage: async ({ requestId }: Id = {}) => ask({ type: "provider.usage.list.request" }, requestId),
    getProviderDiagnostic: async (provider: string, { requestId }: Id = {}) =>
      ask({ type: "provider_diagnostic_request", provider }, requestId, DIAGNOSTIC_TIMEOUT_MS),

    /** The slash commands of an agent, or of one that would be made with `draftConfig`. */
    async listCommands(...target: AgentTarget<Id & { draftConfig?: DraftCommandConfig }>) {
      const { agentId, draftConfig, requestId } = readAgentTarget(target);
      return ask({ type: "list_commands_request", agentId, draftConfig }, requestId);
    },
  };
}
