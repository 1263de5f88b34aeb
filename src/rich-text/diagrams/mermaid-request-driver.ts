import type { MermaidRenderRequest } from "./mermaid-messages";

/** Two lines or more, of which the last is finished: this much of a diagram may well be one already. */
function isCompletedLineCandidate(source: string): boolean {
  return source.endsWith("\n") && source.trim().includes("\n");
}

/** Decides what one page draws next: one request at a time. Each method gives the request to send now, or null. */
export class MermaidRuntimeRequestDriver {
  #isReady = false;
  #hasRendered = false;
  #inFlight: MermaidRenderRequest | null = null;
  #queued: MermaidRenderRequest[] = [];

  /** Offers what should be drawn. */
  update(request: MermaidRenderRequest | null): MermaidRenderRequest | null {
    if (!request || this.hasRevision(request.revision)) return null;
    const last = this.#queued.at(-1);
    if (this.#hasRendered) this.#queued = [request];
    // Until something could be drawn, every finished line gets its try.
    else if (!last || isCompletedLineCandidate(last.source)) this.#queued.push(request);
    else this.#queued[this.#queued.length - 1] = request;
    return this.takeNext();
  }

  /** The page can draw. */
  ready(): MermaidRenderRequest | null {
    this.#isReady = true;
    return this.takeNext();
  }

  /** The page is done with a revision. */
  settled(revision: number, success: boolean): MermaidRenderRequest | null {
    if (this.#inFlight?.revision !== revision) return null;
    this.#inFlight = null;
    if (success) {
      this.#hasRendered = true;
      this.#queued = this.#queued.slice(-1);
    }
    return this.takeNext();
  }

  hasRevision(revision: number): boolean {
    return [this.#inFlight, ...this.#queued].some((request) => request?.revision === revision);
  }

  takeNext(): MermaidRenderRequest | null {
    if (!this.#isReady || this.#inFlight) return null;
    this.#inFlight = this.#queued.shift() ?? null;
    return this.#inFlight;
  }
}
