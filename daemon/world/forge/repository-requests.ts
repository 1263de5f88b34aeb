import { shareRuns } from "../../../src/base/share-runs.ts";
import type { Forge, FoundRequest, RequestDetails, RequestPlace } from "./forge-module.ts";

/** How old an answer may be, in milliseconds. Zero asks the forge now; what was never asked for is asked in any case. */
export interface Freshness {
  /** Which requests there are, of all branches together. */
  list: number;
  /** A request whose checks run, or of which the forge is yet to find something out. All others wait for the list. */
  changing: number;
}

/** In milliseconds. A branch that nobody has asked for since is no longer in the query. */
const longestInterest = 30 * 60_000;

interface Known<Value> {
  /** When the forge was asked. */
  askedAt: number;
  value: Value;
}

/** What a forge says of the requests of one repository. All checkouts of it share the answers. */
export class RepositoryRequests {
  readonly forge: Forge;
  readonly project: string;
  readonly #interests = new Map<string, number>();
  readonly #lists = new Map<string, Known<FoundRequest[]>>();
  readonly #details = new Map<string, Known<RequestDetails>>();
  /** What all get to hear until the forge is asked again. */
  #failure: Known<unknown> | undefined;
  readonly #askForAll = shareRuns(() => this.#ask());
  readonly #askings = new Map<string, Promise<RequestDetails>>();
  readonly #listed: () => void;

  /** `listed` is called whenever the forge has told what there is. */
  constructor(forge: Forge, project: string, listed: () => void) {
    this.forge = forge;
    this.project = project;
    this.#listed = listed;
  }

  /** The requests of a branch. */
  async find(branch: string, { list }: Freshness): Promise<readonly FoundRequest[]> {
    const oldest = Date.now() - list;
    this.#interests.set(branch, Date.now());
    const known = this.#lists.get(branch);
    const failure = this.#failure;
    if (failure && list > 0 && failure.askedAt >= Math.max(oldest, known?.askedAt ?? 0)) throw failure.value;
    if (known && known.askedAt >= oldest) return known.value;
    await this.#askForAll();
    return this.#lists.get(branch)?.value ?? [];
  }

  /** All of one that is in the list. */
  async describe(found: FoundRequest, { changing }: Freshness): Promise<RequestDetails> {
    const known = this.#details.get(nameRequest(found));
    const isFresh =
      known?.value.found.version === found.version &&
      (!known.value.isChanging || Date.now() - known.askedAt <= changing);
    return isFresh ? known.value : this.#read(found);
  }

  /** All of one that is known by its number alone. */
  async describeNumber(number: number, { list, changing }: Freshness): Promise<RequestDetails> {
    const place = { project: this.project, number };
    const known = this.#details.get(nameRequest(place));
    const oldest = Date.now() - (known?.value.isChanging ? Math.min(list, changing) : list);
    return known && known.askedAt >= oldest ? known.value : this.#read(place);
  }

  /** Several who want the same at once get one answer. */
  #read(place: RequestPlace): Promise<RequestDetails> {
    const name = nameRequest(place);
    const asking = this.#askings.get(name) ?? this.#readNow(place).finally(() => this.#askings.delete(name));
    this.#askings.set(name, asking);
    return asking;
  }

  async #readNow(place: RequestPlace): Promise<RequestDetails> {
    const askedAt = Date.now();
    const value = await this.forge.readRequest(place);
    this.#details.set(nameRequest(place), { askedAt, value });
    // The list may be older.
    const { found } = value;
    const list = this.#lists.get(found.headRefName);
    const isListed = (other: FoundRequest) => nameRequest(other) === nameRequest(found);
    if (list) list.value = list.value.map((other) => (isListed(other) ? found : other));
    return value;
  }

  async #ask(): Promise<void> {
    const askedAt = Date.now();
    for (const [branch, at] of this.#interests) {
      if (askedAt - at <= longestInterest) continue;
      this.#interests.delete(branch);
      this.#lists.delete(branch);
    }
    const branches = [...this.#interests.keys()];
    try {
      const found = await this.forge.findRequests(this.project, branches);
      for (const branch of branches) {
        this.#lists.set(branch, { askedAt, value: found.filter(({ headRefName }) => headRefName === branch) });
      }
      this.#failure = undefined;
    } catch (error) {
      this.#failure = { askedAt, value: error };
      throw error;
    }
    this.#listed();
  }
}

const nameRequest = ({ project, number }: RequestPlace) => `${project}#${number}`;
