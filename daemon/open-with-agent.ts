import { stat } from "node:fs/promises";
import { basename, extname, resolve } from "node:path";
import { toErrorMessage } from "../src/base/error-message.ts";
import { newId } from "../src/base/random.ts";
import { isValidAgentProvider } from "../src/protocol/provider-catalog.ts";
import { splitCommandLine } from "./world/agent-providers/agent-program.ts";
import { openWorkspace } from "./world/workspaces/make-workspace.ts";
import type { World } from "./world/world.ts";

/** Opens a folder, and has an agent wait in it that runs as this command. One that is there from an earlier start stays. */
export async function openWithAgent(world: World, folder: string, commandLine = ""): Promise<void> {
  const cwd = resolve(folder);
  const facts = await stat(cwd).catch(() => undefined);
  if (!facts?.isDirectory()) throw new Error(`There is no folder ${cwd}.`);
  const workspace = await openWorkspace(world, cwd);
  const command = splitCommandLine(commandLine);
  if (command.length === 0) return;
  const label = nameProgram(command);
  const id = label.toLowerCase().replaceAll(/[^a-z0-9]+/g, "-");
  const provider = isValidAgentProvider(id) || !/^[a-z]/.test(id) ? `acp-${id}` : id;
  await world.config.apply({ providers: { [provider]: { extends: "acp", label, command, enabled: true } } });
  const isThere = world.agents
    .inWorkspace(workspace.id)
    .some(({ snapshot }) => snapshot.provider === provider && !snapshot.archivedAt);
  if (isThere) return;
  try {
    await world.agents.create({ id: newId(), config: { provider, cwd }, workspaceId: workspace.id });
  } catch (error) {
    console.error(toErrorMessage(error)); // The app is of use without it, too.
  }
}

const runners = /^(node|bun|deno|npx|bunx|uvx|python3?)$/;

/** `npx -y @someone/helper@1.2 --acp` as "helper". */
function nameProgram([program = "", ...args]: readonly string[]): string {
  const run = runners.test(basename(program)) ? args.find((part) => !part.startsWith("-")) : undefined;
  const name = basename(run ?? program).replace(/(@|==).*$/, "");
  return basename(name, extname(name)) || "agent";
}
