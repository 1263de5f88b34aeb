import { StatusAnswerSchema, type GitHubPlacedStatus } from "./answers.ts";
import type { GraphQl } from "./graph-ql.ts";
import { writeStatusQuery } from "./queries.ts";

interface Wanted {
  owner: string;
  name: string;
  number: number;
  /** The place in the list of checks where the page before has ended. */
  checksAfter: string | null;
}

interface Waiting {
  wanted: Wanted;
  resolve: (status: GitHubPlacedStatus) => void;
  reject: (error: unknown) => void;
}

/** In milliseconds. What one answer brings about for many branches is asked for within this time. */
const gathering = 20;
/** GitHub gives up on queries that take it too long. */
const mostTogether = 10;

/** Asks for many requests in one query: it costs a person no more than a single one. */
export class StatusQueries {
  readonly #graph: GraphQl;
  #waiting: Waiting[] = [];

  constructor(graph: GraphQl) {
    this.#graph = graph;
  }

  read(wanted: Wanted): Promise<GitHubPlacedStatus> {
    return new Promise((resolve, reject) => {
      this.#waiting.push({ wanted, resolve, reject });
      if (this.#waiting.length === 1) setTimeout(() => this.#ask(), gathering);
    });
  }

  #ask(): void {
    const all = this.#waiting;
    this.#waiting = [];
    for (let start = 0; start < all.length; start += mostTogether) {
      void this.#askTogether(all.slice(start, start + mostTogether));
    }
  }

  async #askTogether(waiting: readonly Waiting[]): Promise<void> {
    const variables = waiting.flatMap(({ wanted: { owner, name, number, checksAfter } }, n) => [
      [`owner${n}`, owner],
      [`name${n}`, name],
      [`number${n}`, number],
      [`after${n}`, checksAfter],
    ]);
    try {
      const write = (age: { isOld: boolean }) => writeStatusQuery(waiting.length, age);
      const answer = await this.#graph.askForSeveral(StatusAnswerSchema, write, Object.fromEntries(variables));
      waiting.forEach(({ resolve, reject }, n) => {
        const refusal = answer.refusals.get(`r${n}`);
        if (refusal) reject(refusal);
        else resolve(answer.data[`r${n}`] ?? null);
      });
    } catch (error) {
      for (const { reject } of waiting) reject(error);
    }
  }
}
