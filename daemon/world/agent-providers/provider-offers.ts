import { join } from "node:path";
import { dequal } from "dequal";
import { z } from "zod";
import { Listeners } from "../../../src/base/listeners.ts";
import { AgentFeatureSchema } from "../../../src/protocol/agent-records.ts";
import { AgentCommandSchema } from "../../../src/protocol/provider-messages.ts";
import { AgentModelDefinitionSchema, AgentModeDefinitionSchema } from "../../../src/protocol/provider-records.ts";
import { JsonFile } from "../json-file.ts";

/** What a project can add to or change. */
const LocalOfferSchema = z.object({
  modes: z.array(AgentModeDefinitionSchema),
  defaultModeId: z.string().nullable(),
  features: z.array(AgentFeatureSchema),
  commands: z.array(AgentCommandSchema),
});
const ProviderOfferSchema = LocalOfferSchema.extend({
  models: z.array(AgentModelDefinitionSchema.omit({ provider: true })),
});
export type ProviderOffer = z.infer<typeof ProviderOfferSchema>;

/** By provider, as it was heard last in any project; and by project, as far as anything was heard there. */
const OffersFileSchema = z.record(
  z.string(),
  ProviderOfferSchema.extend({
    projects: z.record(z.string(), LocalOfferSchema.partial()).optional(),
    heardAt: z.string().optional(),
  }),
);
type Known = z.infer<typeof OffersFileSchema>[string];

const nothing: Known = { models: [], modes: [], defaultModeId: null, features: [], commands: [] };

/** In milliseconds. */
const shortestPause = 2000;

/**
 * What programs let their agents be made with. They say so only once an agent is at work, so that it is remembered for the
 * next one; and so is why a program could not say it when it was asked.
 */
export class ProviderOffers {
  /** Tells of which provider there is something new. */
  readonly changes = new Listeners<string>();
  readonly #file: JsonFile<typeof OffersFileSchema>;
  readonly #offers: Map<string, Known>;
  readonly #failures = new Map<string, string>();

  static async open(home: string): Promise<ProviderOffers> {
    const file = new JsonFile(join(home, "provider-offers.json"), OffersFileSchema);
    return new ProviderOffers(file, (await file.readIfSound()) ?? {});
  }

  private constructor(file: JsonFile<typeof OffersFileSchema>, offers: z.infer<typeof OffersFileSchema>) {
    this.#file = file;
    this.#offers = new Map(Object.entries(offers));
  }

  /** Without a project, or where nothing was heard in it yet, what was heard last anywhere. */
  get(id: string, project = ""): ProviderOffer {
    const { projects, heardAt: _heardAt, ...offer } = this.#offers.get(id) ?? nothing;
    return { ...offer, ...projects?.[project] };
  }

  /** When one of the provider's agents has last said something of this. */
  heardAt(id: string): string | undefined {
    return this.#offers.get(id)?.heardAt;
  }

  /** Without a project for what was heard outside of any. */
  learn(id: string, news: Partial<ProviderOffer>, project?: string): void {
    const known = this.#offers.get(id) ?? nothing;
    const { models: _models, ...local } = news;
    const { projects } = known;
    const here = project !== undefined && { [project]: { ...projects?.[project], ...local } };
    const offer = { ...known, ...news, projects: { ...projects, ...here } };
    const isNew = !dequal(offer, known);
    // Agents say the same several times in a row.
    if (!isNew && Date.now() - Date.parse(known.heardAt ?? "") < shortestPause) return;
    this.#offers.set(id, { ...offer, heardAt: new Date().toISOString() });
    this.#file
      .write(Object.fromEntries(this.#offers))
      .catch((error: unknown) => console.error("[ProviderOffers]", error));
    if (isNew) this.changes.call(id);
  }

  /** Why the provider's program could not answer when it was asked last. */
  failureOf(id: string): string | undefined {
    return this.#failures.get(id);
  }

  /** Without a reason it is forgotten: an agent has started, or someone wants to try again. */
  noteFailure(id: string, reason?: string): void {
    if (this.failureOf(id) === reason) return;
    if (reason === undefined) this.#failures.delete(id);
    else this.#failures.set(id, reason);
    this.changes.call(id);
  }
}
