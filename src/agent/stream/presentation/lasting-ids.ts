import type { StreamItem } from "@/session/timeline/stream-item";
import { getStreamItemEnd } from "./presented-item";

/**
 * Texts and runs of tool calls are named after their beginning, which may lie in a page that is still to come: then the
 * item that the page makes longer gets another id. Its end stays where it is, and by that it keeps its first id here, so
 * that its row, its height and what is open in it stay.
 */
export class LastingIds {
  readonly #ids = new Map<string, string>();
  readonly #byEnd = new Map<string, string>();
  /** By the lasting id: the end of a text that grows moves on. */
  readonly #ends = new Map<string, string>();

  /** For texts and runs of tool calls; everything else keeps its id by itself. */
  of(item: StreamItem): string {
    const { id } = item;
    const end = getStreamItemEnd(item);
    const lasting = this.#ids.get(id) ?? (end && this.#byEnd.get(end)) ?? id;
    this.#ids.set(id, lasting);
    const endBefore = this.#ends.get(lasting);
    if (end && end !== endBefore) {
      if (endBefore) this.#byEnd.delete(endBefore);
      this.#byEnd.set(end, lasting);
      this.#ends.set(lasting, end);
    }
    return lasting;
  }
}
