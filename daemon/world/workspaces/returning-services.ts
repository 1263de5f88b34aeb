import { join } from "node:path";
import { z } from "zod";
import { JsonFile } from "../json-file.ts";

const KeptServiceSchema = z.object({
  workspaceId: z.string(),
  name: z.string(),
  /** It was brought back, and the daemon has yet to hold out with it. */
  isOnTrial: z.boolean().default(false),
});
const KeptServicesSchema = z.array(KeptServiceSchema);
type KeptService = z.infer<typeof KeptServiceSchema>;
export type ServiceName = Pick<KeptService, "workspaceId" | "name">;

/** In milliseconds: how long the daemon has to hold out with a service. */
const trialTime = 60_000;

const keyOf = ({ workspaceId, name }: ServiceName) => `${workspaceId} ${name}`;

/**
 * Which services are to run again after the daemon's end. They are noted while they run, since a daemon that breaks down
 * has no time for it. But one of them may be what costs the daemon its life, and must not do so again and again: only
 * those with which the daemon has held out come back at once. Where it breaks down soon after that, they come back one by
 * one, and the one with which it breaks down again stays down.
 */
export class ReturningServices {
  readonly #file: JsonFile<typeof KeptServicesSchema>;
  /** What the file says. */
  readonly #kept = new Map<string, KeptService>();
  readonly #running = new Map<string, KeptService>();
  #nextTrial: NodeJS.Timeout | undefined;

  constructor(home: string) {
    this.#file = new JsonFile(join(home, "returning-services.json"), KeptServicesSchema);
  }

  /** To be called when one has started. Gives back what is to be called when it is to run no longer. */
  add({ workspaceId, name }: ServiceName): () => void {
    const service = { workspaceId, name, isOnTrial: false };
    const key = keyOf(service);
    this.#running.set(key, service);
    const trial = setTimeout(() => {
      this.#kept.set(key, service);
      void this.#write();
    }, trialTime);
    return () => {
      clearTimeout(trial);
      this.#running.delete(key);
      void this.#forget(key);
    };
  }

  /** Has those start that are to run again. Where one can't, that is for `start` to tell. */
  async bringBack(start: (service: ServiceName) => Promise<void>): Promise<void> {
    const services = (await this.#file.readIfSound()) ?? [];
    if (services.length === 0) return;
    for (const service of services) this.#kept.set(keyOf(service), { ...service, isOnTrial: true });
    await this.#write();
    const suspects = services.filter(({ isOnTrial }) => isOnTrial);
    if (suspects.length > 0) {
      const names = suspects.map(({ name }) => name).join(", ");
      console.warn(
        `[Services] The daemon broke down soon after they had come back. Now they start one by one: ${names}`,
      );
    }
    for (const service of [...services.filter(({ isOnTrial }) => !isOnTrial), ...suspects]) {
      const key = keyOf(service);
      if (service.isOnTrial) await this.#holdOut();
      // A person may have started it by now, and also stopped it again.
      if (this.#running.has(key) || !this.#kept.has(key)) continue;
      if (service.isOnTrial) await this.#forget(key);
      await start(service);
      if (!this.#running.has(key)) await this.#forget(key);
    }
  }

  /** To be called at the daemon's end, while they still run: all of them are to come back, or none. */
  async close(doReturn: boolean): Promise<void> {
    clearTimeout(this.#nextTrial);
    const isAnyNoted = this.#kept.size > 0;
    if (!doReturn) this.#kept.clear();
    // An end in order is no sign against those that were still to start.
    else
      for (const [key, service] of [...this.#kept, ...this.#running])
        this.#kept.set(key, { ...service, isOnTrial: false });
    if (doReturn || isAnyNoted) await this.#write();
    await this.#file.close();
  }

  #holdOut(): Promise<void> {
    return new Promise((resolve) => {
      this.#nextTrial = setTimeout(resolve, trialTime);
    });
  }

  async #forget(key: string): Promise<void> {
    if (this.#kept.delete(key)) await this.#write();
  }

  #write(): Promise<void> {
    return this.#file
      .write([...this.#kept.values()])
      .catch((error: unknown) => console.warn("[Services] Which of them are to come back can't be noted", error));
  }
}
