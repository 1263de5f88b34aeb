import { join } from "node:path";
import { z } from "zod";
import { Listeners } from "../../src/base/listeners.ts";
import { createSerialQueue } from "../../src/base/serial-queue.ts";
import {
  MutableDaemonConfigSchema,
  type MutableDaemonConfig,
  type MutableDaemonConfigPatchSchema,
} from "../../src/protocol/daemon-config.ts";
import { JsonFile } from "./json-file.ts";

type Patch = z.infer<typeof MutableDaemonConfigPatchSchema>;

/** People may write only what they want otherwise. */
const FileSchema = MutableDaemonConfigSchema.extend({
  mcp: MutableDaemonConfigSchema.shape.mcp.extend({ injectIntoAgents: z.boolean().default(true) }).prefault({}),
});
const defaults = FileSchema.parse({ agentProfiles: [] });

/** The daemon's settings, as clients see and change them. */
export class DaemonConfig {
  readonly changes = new Listeners<MutableDaemonConfig>();
  readonly #file: JsonFile<typeof FileSchema>;
  readonly #oneAfterAnother = createSerialQueue();
  #value: MutableDaemonConfig;

  static async open(home: string): Promise<DaemonConfig> {
    const file = new JsonFile(join(home, "config.json"), FileSchema);
    return new DaemonConfig(file, (await file.readSoundParts()) ?? defaults);
  }

  private constructor(file: JsonFile<typeof FileSchema>, value: MutableDaemonConfig) {
    this.#file = file;
    this.#value = value;
  }

  get value(): MutableDaemonConfig {
    return this.#value;
  }

  /**
   * Records change in the keys that the patch gives; lists are replaced. Each begins with what is in the file, where someone
   * may have written meanwhile.
   */
  apply(patch: Patch): Promise<void> {
    return this.#oneAfterAnother(async () => {
      const value = patchConfig((await this.#file.readSoundParts()) ?? this.#value, patch);
      await this.#file.write(value);
      this.#set(value);
    });
  }

  /** Throws when someone has written what no next start could read. */
  check(): Promise<void> {
    return this.#file.check();
  }

  /** Takes up what someone wrote into the file. */
  reload(): Promise<void> {
    return this.#oneAfterAnother(async () => this.#set((await this.#file.read()) ?? defaults));
  }

  #set(value: MutableDaemonConfig): void {
    this.#value = value;
    this.changes.call(value);
  }
}

function patchConfig(config: MutableDaemonConfig, { removeProviders = [], ...patch }: Patch): MutableDaemonConfig {
  const providers = { ...config.providers };
  for (const [id, change] of Object.entries(patch.providers ?? {})) providers[id] = { ...providers[id], ...change };
  for (const id of removeProviders) delete providers[id];
  return MutableDaemonConfigSchema.parse({
    ...config,
    ...patch,
    providers,
    relay: patch.relay ? { enabled: false, ...config.relay, ...patch.relay } : config.relay,
    mcp: { ...config.mcp, ...patch.mcp },
    browserTools: { ...config.browserTools, ...patch.browserTools },
    metadataGeneration: { ...config.metadataGeneration, ...patch.metadataGeneration },
  });
}
