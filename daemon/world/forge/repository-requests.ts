import { shareRuns } from "../../../src/base/share-runs.ts";
import type { ForgeConnection, FoundRequest, RequestDetails, RequestPlace } from "./forge-module.ts";
import { steadyTime } from "./steady-time.ts";

/** How old an answer may be, in milliseconds. Zero asks the forge now; what was never asked for is asked in any case. */
export interface Freshness {
  /** Which requests there are, of all branches together. */
  list: number;
  /**
   * A request whose checks run or are about to begin, or of which the forge is yet to find something out. All others wait
   * for the list, unless this is zero.
   */
  changing: number;
}

/** In milliseconds. A branch that nobody has asked for since is no longer in the query. */
export const longestInterest = 30 * 60_000;

/** In milliseconds. Whoever still wants to know of a request then asks for it again. */
const longestMemory = 24 * 60 * 60_000;

/** In milliseconds. After a push it takes a forge a while to begin the first check. */
const checksBeginWithin = 2 * 60_000;

interface Known<Value> {
  /** When the forge was asked. */
  askedAt: number;
  value: Value;
}

interface KnownDetails extends Known<RequestDetails> {
  /** When the forge first told of the commit that the request ends with. */
  newAt: number;
}

/** Whether it was worth asking again soon when the forge was asked last. */
function isChanging({ askedAt, newAt, value }: KnownDetails): boolean {
  const lacksChecks = value.found.state === "open" && value.status.checksStatus === "none";
  return value.isChanging || (lacksChecks && askedAt - newAt < checksBeginWithin);
}

/** What a forge says of the requests of one repository. All checkouts of it share the answers. */
export class RepositoryRequests {
  readonly forge: ForgeConnection;
  readonly project: string;
  readonly #interests = new Map<string, number>();
  readonly #lists = new Map<string, Known<FoundRequest[]>>();
  readonly #details = new Map<string, KnownDetails>();
  /** What all get to hear until the forge is asked again. */
  #failure: Known<unknown> | undefined;
  readonly #askForAll = shareRuns(() => this.#ask());
  readonly #askings = new Map<string, Known<Promise<RequestDetails>>>();
  readonly #listed: () => void;

  /** `listed` is called whenever the forge has told what there is. */
  constructor(forge: ForgeConnection, project: string, listed: () => void) {
    this.forge = forge;
    this.project = project;
    this.#listed = listed;
  }

  /** The requests of a branch. */
  async find(branch: string, { list }: Freshness): Promise<readonly FoundRequest[]> {
    const oldest = steadyTime() - list;
    this.#interests.set(branch, steadyTime());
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
    const oldest = steadyTime() - changing;
    const isSettled = known && changing > 0 && !isChanging(known);
    const isFresh = known?.value.found.version === found.version && (isSettled || known.askedAt >= oldest);
    const listedAt = this.#lists.get(found.headRefName)?.askedAt ?? 0;
    return isFresh ? known.value : this.#read(found, Math.max(oldest, listedAt));
  }

  /** All of one that is known by its number alone. */
  async describeNumber(number: number, { list, changing }: Freshness): Promise<RequestDetails> {
    const place = { project: this.project, number };
    const known = this.#details.get(nameRequest(place));
    const oldest = steadyTime() - (known && isChanging(known) ? Math.min(list, changing) : list);
    return known && known.askedAt >= oldest ? known.value : this.#read(place, oldest);
  }

  /** Several who want the same at once get one answer, unless it was asked for before what they know of. */
  #read(place: RequestPlace, oldest: number): Promise<RequestDetails> {
    const name = nameRequest(place);
    const running = this.#askings.get(name);
    if (running && running.askedAt >= oldest) return running.value;
    const askedAt = steadyTime();
    const asking = { askedAt, value: this.#readNow(place, askedAt) };
    this.#askings.set(name, asking);
    const end = () => this.#askings.get(name) === asking && this.#askings.delete(name);
    asking.value.then(end, end);
    return asking.value;
  }

  async #readNow(place: RequestPlace, askedAt: number): Promise<RequestDetails> {
    const value = await this.forge.readRequest(place);
    const known = this.#details.get(nameRequest(place));
    if (known && known.askedAt > askedAt) return known.value;
    const isSame = known?.value.found.headCommit === value.found.headCommit;
    this.#details.set(nameRequest(place), { askedAt, value, newAt: isSame ? known.newAt : askedAt });
    const { found } = value;
    const list = this.#lists.get(found.headRefName);
    const isListed = (other: FoundRequest) => nameRequest(other) === nameRequest(found);
    if (list && list.askedAt < askedAt) list.value = list.value.map((other) => (isListed(other) ? found : other));
    return value;
  }

  async #ask(): Promise<void> {
    const askedAt = steadyTime();
    for (const [branch, at] of this.#interests) {
      if (askedAt - at <= longestInterest) continue;
      this.#interests.delete(branch);
      this.#lists.delete(branch);
    }
    for (const [name, { askedAt: at }] of this.#details) if (askedAt - at > longestMemory) this.#details.delete(name);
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
