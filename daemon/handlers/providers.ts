import { homedir } from "node:os";
import type { PayloadOf } from "../../src/client/message-types.ts";
import { compactProviderSnapshot } from "../../src/protocol/provider-snapshot.ts";
import { CLIENT_CAPS } from "../../src/protocol/wire/client-capabilities.ts";
import { listCommands } from "../scripts/commands.ts";
import type { MessageFamily, RequestContext } from "../sessions/message-family.ts";
import { listUsage } from "../world/agent-providers/list-usage.ts";
import { writeCommandLine } from "../world/agent-providers/agent-program.ts";
import { diagnoseProgram } from "../world/agent-providers/diagnose-program.ts";
import type { ProvidersSnapshot } from "../world/agent-providers/providers.ts";
import { listSkills } from "../world/files/list-skills.ts";

type Client = RequestContext["client"];

/** In the form that the client understands best: short where it can unfold it. */
function describeSnapshot(
  { cwd, entries, hash, fetchedAt }: ProvidersSnapshot,
  client: Client,
): PayloadOf<"providers_snapshot_update"> {
  const fields = { cwd, fetchedAt, generatedAt: new Date().toISOString() };
  if (!client.capabilities?.[CLIENT_CAPS.compactProviderSnapshots]) return { ...fields, entries };
  return { ...fields, entries: [], compactSnapshot: compactProviderSnapshot(entries), snapshotHash: hash };
}

const now = () => ({ fetchedAt: new Date().toISOString() });

export const providers: MessageFamily = {
  features: ["providersSnapshot", "providersSnapshotCwd", "providerRemoval", "providerUsageList"],
  handlers: {
    get_providers_snapshot_request({ cwd, ifNoneMatch }, { world, client }) {
      const snapshot = world.providers.snapshot(cwd);
      const answer = describeSnapshot(snapshot, client);
      if (ifNoneMatch !== snapshot.hash) return answer;
      return { ...answer, entries: [], compactSnapshot: undefined, snapshotHash: snapshot.hash, notModified: true };
    },
    async refresh_providers_snapshot_request({ cwd, providers: ids }, { world }) {
      await world.providers.refresh(cwd, ids);
      return { acknowledged: true };
    },
    list_available_providers_request: (_message, { world }) => ({
      providers: world.providers.availability,
      ...now(),
    }),
    list_provider_models_request({ provider, cwd }, { world }) {
      const { models, error } = world.providers.get(provider, cwd);
      return { provider, models, error, ...now() };
    },
    list_provider_modes_request({ provider, cwd }, { world }) {
      const { modes, error } = world.providers.get(provider, cwd);
      return { provider, modes, error, ...now() };
    },
    list_provider_features_request: ({ draftConfig: { provider, ...draft } }, { world }) => ({
      provider,
      features: world.providers.listFeatures(provider, draft),
      ...now(),
    }),
    async provider_diagnostic_request({ provider }, { world }) {
      const { status, error, models = [] } = world.providers.get(provider);
      const program = world.providers.findProgram(provider);
      const lines = program
        ? [`Command: ${writeCommandLine(program.command)}`, ...(await diagnoseProgram(program))]
        : world.providers.isScripted(provider)
          ? ["This host plays scripts in place of its models."]
          : [];
      const names = models.map(({ id }) => id).join(", ");
      const facts = [
        `${provider}: ${status}`,
        error,
        `Models: ${names || "none"}`,
        ...lines,
        ...world.terminalPlugins.explainSilence(provider),
      ];
      return { provider, diagnostic: [...new Set(facts)].filter(Boolean).join("\n") };
    },
    "provider.usage.list.request": async (_message, { world }) => ({
      providers: await listUsage(world.providers, world.agents.directory.entries),
      ...now(),
    }),
    async list_commands_request({ agentId, draftConfig }, { world: { agents, acpAgents, providers: all, skills } }) {
      const asking = draftConfig ?? agents.directory.get(agentId);
      if (!asking) return { agentId, commands: [], error: "This host does not know the agent." };
      const { provider, cwd } = asking;
      if (all.isScripted(provider)) return { agentId, commands: await listCommands(cwd, skills.folder), error: null };
      // A program lists a person's skills itself, but does not tell them from commands. Only they can be meant in the middle
      // of a message.
      const known = (await Promise.all([cwd, homedir()].map((folder) => listSkills(folder)))).flat();
      const told = (!draftConfig && acpAgents.findCommands(agentId)) || all.getOffer(provider, cwd).commands;
      const commands = told.map((command) =>
        known.some(({ name }) => name === command.name) ? { ...command, kind: "skill" as const } : command,
      );
      const ownSkills = skills.installed.filter(({ name }) => !commands.some((command) => command.name === name));
      const offered = ownSkills.map(({ name, description }) => ({
        name,
        description,
        argumentHint: "",
        kind: "skill" as const,
      }));
      return { agentId, commands: [...commands, ...offered], error: null };
    },
  },
  events: {
    providers_snapshot_update:
      ({ providers: all }, client) =>
      (push) =>
        all.updates.add((cwd) => {
          const { compactSnapshot, ...payload } = describeSnapshot(all.snapshot(cwd), client);
          // A client that keeps snapshots may have this one: it asks if it doesn't.
          const isReference = compactSnapshot && client.capabilities?.[CLIENT_CAPS.providerSnapshotReferences];
          push({
            type: "providers_snapshot_update",
            payload: isReference ? payload : { ...payload, compactSnapshot },
          });
        }),
  },
};
