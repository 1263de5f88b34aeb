import type { ListedRequest } from "./gitlab-records.ts";

export interface RequestPages {
  requests: ListedRequest[];
  /** Whether there are no more than these. */
  isWhole: boolean;
}

/** Asks for the merge requests of one project with these parameters, and gives no more than so many pages. */
export type ReadRequests = (parameters: Record<string, string>, mostPages: number) => Promise<RequestPages>;

/** In milliseconds. A change can show a little later than the time that it bears. */
const overlap = 30_000;

/**
 * The merge requests of some branches of a project. After the first look it asks only for what has changed since, which is
 * one small request for all branches.
 */
export class KnownRequests {
  readonly #read: ReadRequests;
  readonly #requests = new Map<number, ListedRequest>();
  /** Those of which all requests are known. */
  readonly #branches = new Set<string>();
  /** Whether that is so of every branch, since the project has few requests. */
  #isWhole = false;
  /** By the forge's own clock, in milliseconds. */
  #lastChange = 0;

  constructor(read: ReadRequests) {
    this.#read = read;
  }

  async find(branches: readonly string[]): Promise<ListedRequest[]> {
    const latest = await this.#readLatest();
    const wanted = new Set(branches);
    const unknown = [...wanted].filter((branch) => !this.#isWhole && !this.#branches.has(branch));
    const found = await Promise.all(unknown.map((source_branch) => this.#read({ source_branch }, 1)));
    for (const branch of unknown) this.#branches.add(branch);
    for (const request of [...latest, ...found.flatMap(({ requests }) => requests)]) this.#keep(request);
    this.#lastChange = Math.max(this.#lastChange, ...latest.map(readTime));
    return [...this.#requests.values()].filter((request) => wanted.has(request.source_branch));
  }

  async #readLatest(): Promise<ListedRequest[]> {
    if (this.#lastChange) {
      const updated_after = new Date(this.#lastChange - overlap).toISOString();
      const changed = await this.#read({ updated_after }, 3);
      if (changed.isWhole) return changed.requests;
      // After a long time it is less to look for each branch anew.
      this.#branches.clear();
    }
    const latest = await this.#read({}, 1);
    this.#isWhole = latest.isWhole;
    return latest.requests;
  }

  #keep(request: ListedRequest): void {
    if (!this.#isWhole && !this.#branches.has(request.source_branch)) return;
    const before = this.#requests.get(request.iid);
    if (before && readTime(before) > readTime(request)) return;
    // A description can be long, and is of no use here.
    this.#requests.set(request.iid, { ...request, description: null });
  }
}

const readTime = ({ updated_at }: ListedRequest) => Date.parse(updated_at ?? "") || 0;
