import { stat } from "node:fs/promises";
import { basename, extname, resolve } from "node:path";
import { toErrorMessage } from "../src/base/error-message.ts";
import { newId } from "../src/base/random.ts";
import { isValidAgentProvider } from "../src/protocol/provider-catalog.ts";
import { StartRefusal } from "./start-refusal.ts";
import { splitCommandLine } from "./world/agent-providers/agent-program.ts";
import type { Agent } from "./world/agents/agent.ts";
import { titleFrom } from "./world/agents/new-agent.ts";
import { openWorkspace } from "./world/workspaces/make-workspace.ts";
import type { World } from "./world/world.ts";

/**
 * Opens a folder, and has an agent wait in it that runs as this command. One that is there from an earlier start stays.
 * Gives the agent.
 */
export async function openWithAgent(world: World, folder: string, commandLine = ""): Promise<Agent | undefined> {
  const cwd = resolve(folder);
  const facts = await stat(cwd).catch(() => undefined);
  if (!facts?.isDirectory()) throw new StartRefusal(`There is no folder ${cwd}.`);
  const workspace = await openWorkspace(world, cwd);
  const command = splitCommandLine(commandLine);
  if (command.length === 0) return undefined;
  const provider = await provide(world, command);
  const known = world.agents
    .inWorkspace(workspace.id)
    .find(({ snapshot }) => snapshot.provider === provider && !snapshot.archivedAt);
  const { label = provider } = world.providers.get(provider);
  try {
    const config = { provider, cwd, title: label };
    const agent = known ?? (await world.agents.create({ id: newId(), config, workspaceId: workspace.id }));
    nameByFirstMessage(world, agent, label);
    offerModes(world, agent);
    return agent;
  } catch (error) {
    console.error(toErrorMessage(error)); // The app is of use without it, too.
    return undefined;
  }
}

/** Until it has heard something that it can be called after, it goes by its provider's name. */
function nameByFirstMessage({ agents }: World, agent: Agent, label: string): void {
  if (agent.snapshot.lastUserMessageAt) return;
  const stop = agents.directory.subscribe(({ id, entry }) => {
    if (id !== agent.id || (entry && !entry.lastUserMessageAt)) return;
    stop();
    const first = agent.timeline.rows.find(({ item }) => item.type === "user_message")?.item;
    if (entry?.title === label && first?.type === "user_message") agent.change({ title: titleFrom(first.text) });
  });
}

/** At a first start nobody knows the provider's modes when the agent is made. It can be given one before it is at work. */
function offerModes({ providers }: World, agent: Agent): void {
  const { provider, cwd } = agent.snapshot;
  const stop = providers.offers.changes.add((id) => {
    if (id !== provider) return;
    const { modes: availableModes = [] } = providers.get(provider, cwd);
    if (availableModes.length === 0) return;
    stop();
    if (agent.snapshot.availableModes.length === 0) agent.change({ availableModes });
  });
}

/** The provider whose agents run as this command: one that the host has, or a new one. */
async function provide({ config, providers }: World, command: readonly string[]): Promise<string> {
  const isSame = (id: string) => providers.findProgram(id)?.command.join("\0") === command.join("\0");
  const known = providers.known.find(({ provider }) => isSame(provider));
  if (known) {
    if (!known.enabled) await config.apply({ providers: { [known.provider]: { enabled: true } } });
    return known.provider;
  }
  const label = nameProgram(command);
  const id = label.toLowerCase().replaceAll(/[^a-z0-9]+/g, "-");
  const provider = isValidAgentProvider(id) || !/^[a-z]/.test(id) ? `acp-${id}` : id;
  await config.apply({ providers: { [provider]: { extends: "acp", label, command: [...command], enabled: true } } });
  return provider;
}

const runners = /^(node|bun|deno|npx|bunx|uvx|python3?)$/;

/** `npx -y @someone/helper@1.2 --acp` as "helper". */
function nameProgram([program = "", ...args]: readonly string[]): string {
  const run = runners.test(basename(program)) ? args.find((part) => !part.startsWith("-")) : undefined;
  const name = basename(run ?? program).replace(/(@|==).*$/, "");
  const word = basename(name, extname(name)) || "agent";
  return word[0]!.toUpperCase() + word.slice(1);
}
