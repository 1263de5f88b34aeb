import { z } from "zod";
import { createDeferred } from "@/base/deferred";
import { readValidatedJson, type ListableKeyValueStore } from "@/base/key-value-store";
import { Listeners } from "@/base/listeners";
import { newId } from "@/base/random";
import { createSerialQueue } from "@/base/serial-queue";
import { inOneTab, isInAnyTab, knowsOtherTabs } from "@/device/in-one-tab";

interface Options<Text extends object> {
  storage: ListableKeyValueStore;
  /** Of the keys of all these texts. */
  prefix: string;
  schema: z.ZodType<Text>;
}

export interface UnfinishedText<Text> {
  /** Under which it lies on the device. */
  key: string;
  text: Text;
}

const KeptSchema = z.object({ keptAt: z.number() });

/**
 * Texts that people are at, one record each on this device, until they are where they belong. A text is its window's for as
 * long as that lives, and then the first one's that takes it up.
 *
 * Where a page can't know of other windows, two of them can take up the same text. Each then has a record of its own as soon
 * as it is typed in there, and removes the common one only if nobody has gone on with that.
 */
export class UnfinishedTexts<Text extends object> {
  /** Called when another window is gone, or done with a text: there may be something to take up. */
  readonly released = new Listeners();
  readonly #storage: ListableKeyValueStore;
  readonly #prefix: string;
  readonly #schema: z.ZodType<Text>;
  /** The keys of this window's texts, each with what lets other windows have it. */
  readonly #own = new Map<string, () => void>();
  /** By the key that a text is to have here: the record that another window may have too, as it was found. */
  readonly #common = new Map<string, { key: string; record: string | null }>();
  /** The keys of texts that other windows have in hand. */
  readonly #awaited = new Set<string>();
  readonly #inTurn = createSerialQueue();

  constructor({ storage, prefix, schema }: Options<Text>) {
    this.#storage = storage;
    this.#prefix = prefix;
    this.#schema = schema;
  }

  /** For a new text. What the key begins with is what texts are looked for by. */
  createKey(start = ""): string {
    return this.#prefix + start + newId();
  }

  /** Another window may be at it. */
  isCommon(key: string): boolean {
    return this.#common.has(key);
  }

  /** A page has written when this returns, so that it can be the last thing that it does. */
  async keep(key: string, text: Text): Promise<void> {
    this.#hold(key);
    await this.#storage.setItem(key, JSON.stringify({ ...text, keptAt: Date.now() }));
    await this.#removeCommon(key);
  }

  /** The text is where it belongs, or was given up. */
  async forget(key: string): Promise<void> {
    const release = this.#own.get(key);
    this.#own.delete(key);
    if (release) await this.#storage.removeItem(key).finally(release);
    await this.#removeCommon(key);
  }

  /** Lets others take it up. */
  leave(key: string): void {
    this.#own.get(key)?.();
    this.#own.delete(key);
    this.#common.delete(key);
  }

  /** Those that no window has in hand, the latest first. */
  async listLeft(start = ""): Promise<UnfinishedText<Text>[]> {
    const keys = (await this.#storage.getAllKeys()).filter((key) => key.startsWith(this.#prefix + start));
    const taken = new Set([...this.#common.values()].map(({ key }) => key));
    const read = async (key: string) => {
      if (this.#own.has(key) || taken.has(key)) return null;
      if (await isInAnyTab(key)) {
        this.#awaitRelease(key);
        return null;
      }
      const text = await readValidatedJson(this.#storage, key, z.intersection(this.#schema, KeptSchema));
      return text && { key, text };
    };
    const found = (await Promise.all(keys.map(read))).filter((each) => each !== null);
    return found.toSorted((one, other) => other.text.keptAt - one.text.keptAt);
  }

  /** Makes them this window's: all that are left, or the latest. */
  takeUp(start = "", most = Infinity): Promise<UnfinishedText<Text>[]> {
    // One panel and one window after the other, so that each finds what the one before has taken.
    return this.#inTurn(() =>
      inOneTab(this.#prefix, async () => {
        const left = (await this.listLeft(start)).slice(0, most);
        return Promise.all(left.map((each) => this.#take(each, start)));
      }),
    );
  }

  async #take({ key, text }: UnfinishedText<Text>, start: string): Promise<UnfinishedText<Text>> {
    if (knowsOtherTabs()) {
      this.#hold(key);
      return { key, text };
    }
    const own = this.createKey(start);
    this.#common.set(own, { key, record: await this.#storage.getItem(key) });
    return { key: own, text };
  }

  #awaitRelease(key: string): void {
    if (this.#awaited.has(key) || this.#own.has(key)) return;
    this.#awaited.add(key);
    void inOneTab(key, async () => {}).then(() => {
      this.#awaited.delete(key);
      this.released.call();
    });
  }

  #hold(key: string): void {
    if (this.#own.has(key)) return;
    const released = createDeferred();
    this.#own.set(key, released.resolve);
    void inOneTab(key, () => released.promise);
  }

  async #removeCommon(own: string): Promise<void> {
    const common = this.#common.get(own);
    this.#common.delete(own);
    if (common && (await this.#storage.getItem(common.key)) === common.record)
      await this.#storage.removeItem(common.key);
  }
}
