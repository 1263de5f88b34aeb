import { join } from "node:path";
import type { z } from "zod";
import { newId } from "../../../../src/base/random.ts";
import type { PluginRpc } from "../../../../src/protocol/plugin-rpc.ts";
import { defineSettings, settingsRpc, type PluginSettingsDefinition } from "../../../../src/protocol/plugin-sdk.ts";
import type { HostSideReport, HostSideRequest, HostSideWorkspace } from "./messages.ts";
import { SettingsFile } from "./settings-file.ts";

type Answer = (input: unknown) => Promise<unknown>;

interface Deps {
  /** The folder of the plugin's settings. */
  settings: string;
  tell: (report: HostSideReport) => void;
  ask: (request: HostSideRequest) => Promise<unknown>;
}

/** What the host side of a plugin gets to work with, and what the daemon asks of it. */
export function createPluginHost({ settings: folder, tell, ask }: Deps) {
  const answers = new Map<string, Answer>();

  /** Answers calls from the plugin's side in the app. */
  function handle<Input extends z.ZodType, Output extends z.ZodType>(
    { name, input: inputSchema, output: outputSchema }: PluginRpc<Input, Output>,
    answer: (input: z.output<Input>) => z.input<Output> | Promise<z.input<Output>>,
  ): void {
    if (answers.has(name)) throw new Error(`There is an answer to "${name}" already.`);
    answers.set(name, async (input) => outputSchema.parseAsync(await answer(await inputSchema.parseAsync(input))));
  }

  return {
    host: {
      handle,
      /** Keeps settings that the app can read and change, and gives what reads them here. */
      settings<Schema extends z.ZodType>(definition: PluginSettingsDefinition<Schema>, defaults: z.input<Schema>) {
        const { id } = defineSettings(definition);
        const tellChange = () => tell({ kind: "settings", settingsId: id });
        const file = new SettingsFile(join(folder, `${id}.json`), definition, defaults, tellChange);
        const { read, write, reset } = settingsRpc(id);
        handle(read, () => file.read());
        handle(write, ({ revision, values }) => file.write(revision, values));
        handle(reset, ({ revision }) => file.write(revision));
        return { read: () => file.readValues() };
      },
      listWorkspaces: () => ask({ kind: "list workspaces" }) as Promise<HostSideWorkspace[]>,
      /** Writes something into an agent's conversation that the plugin draws itself. */
      async appendTimelineItem(
        agentId: string,
        { kind, version, data }: { kind: string; version: number; data: unknown },
      ) {
        await ask({ kind: "write item", agentId, item: { type: "plugin", id: newId(), kind, version, data } });
      },
    },
    answer: async (method: string, input: unknown): Promise<unknown> => {
      const answer = answers.get(method);
      if (!answer) throw new Error(`This plugin has no method "${method}".`);
      return answer(input);
    },
  };
}
