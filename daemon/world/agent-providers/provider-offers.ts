import { join } from "node:path";
import { dequal } from "dequal";
import { z } from "zod";
import { Listeners } from "../../../src/base/listeners.ts";
import { AgentFeatureSchema } from "../../../src/protocol/agent-records.ts";
import { AgentCommandSchema } from "../../../src/protocol/provider-messages.ts";
import { AgentModelDefinitionSchema, AgentModeDefinitionSchema } from "../../../src/protocol/provider-records.ts";
import { JsonFile } from "../json-file.ts";

const ProviderOfferSchema = z.object({
  models: z.array(AgentModelDefinitionSchema.omit({ provider: true })),
  modes: z.array(AgentModeDefinitionSchema),
  defaultModeId: z.string().nullable(),
  features: z.array(AgentFeatureSchema),
  commands: z.array(AgentCommandSchema),
});
export type ProviderOffer = z.infer<typeof ProviderOfferSchema>;

const OffersFileSchema = z.record(z.string(), ProviderOfferSchema);

const nothing: ProviderOffer = { models: [], modes: [], defaultModeId: null, features: [], commands: [] };

/**
 * What programs let their agents be made with. They say so only once an agent is at work, so that it is remembered for the
 * next one; and so is why the last one could not start.
 */
export class ProviderOffers {
  /** Tells of which provider there is something new. */
  readonly changes = new Listeners<string>();
  readonly #file: JsonFile<typeof OffersFileSchema>;
  readonly #offers: Map<string, ProviderOffer>;
  readonly #failures = new Map<string, string>();

  static async open(home: string): Promise<ProviderOffers> {
    const file = new JsonFile(join(home, "provider-offers.json"), OffersFileSchema);
    return new ProviderOffers(file, (await file.readIfSound()) ?? {});
  }

  private constructor(file: JsonFile<typeof OffersFileSchema>, offers: z.infer<typeof OffersFileSchema>) {
    this.#file = file;
    this.#offers = new Map(Object.entries(offers));
  }

  get(id: string): ProviderOffer {
    return this.#offers.get(id) ?? nothing;
  }

  learn(id: string, news: Partial<ProviderOffer>): void {
    const offer = { ...this.get(id), ...news };
    if (dequal(offer, this.get(id))) return;
    this.#offers.set(id, offer);
    this.#file
      .write(Object.fromEntries(this.#offers))
      .catch((error: unknown) => console.error("[ProviderOffers]", error));
    this.changes.call(id);
  }

  /** Why the provider's last agent could not start. */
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
