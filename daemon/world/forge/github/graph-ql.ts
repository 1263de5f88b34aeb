import type { z } from "zod";
import { isRecord } from "../../../../src/base/is-record.ts";
import { explainRefusal } from "../explain-refusal.ts";
import { ForgeError } from "../forge-error.ts";
import type { ForgeProgram } from "../forge-program.ts";
import { GraphQlSchema, type GraphQlError } from "./answers.ts";

type Query = string | ((age: { isOld: boolean }) => string);

/** Asks in GitHub's query language, where an answer can hold errors beside what was found. */
export class GraphQl {
  readonly #program: ForgeProgram;
  /** A company's own server that lacks the newer fields. */
  #isOld = false;

  constructor(program: ForgeProgram) {
    this.#program = program;
  }

  /** What nothing has is null. What the person may not see at all fails, with the reason. */
  async ask<Schema extends z.ZodType>(schema: Schema, query: Query, variables: object): Promise<z.infer<Schema>> {
    const { data, refusals } = await this.askForSeveral(schema, query, variables);
    const [refusal] = refusals.values();
    if (refusal) throw refusal;
    return data;
  }

  /** One thing that is kept from the person costs the others nothing. Why it is has the name that it bears in the query. */
  async askForSeveral<Schema extends z.ZodType>(
    schema: Schema,
    query: Query,
    variables: object,
  ): Promise<{ data: z.infer<Schema>; refusals: ReadonlyMap<string, ForgeError> }> {
    const text = typeof query === "string" ? query : query({ isOld: this.#isOld });
    const reply = await this.#program.ask({ method: "POST", path: "graphql", body: { query: text, variables } });
    const { data, errors = [] } = this.#program.parse(GraphQlSchema, reply.text);
    const words = errors.map(({ message }) => message).join(" ");
    if (errors.some(({ type }) => type === "RATE_LIMITED")) throw this.#program.leaveInPeace(reply);
    if (!data && typeof query !== "string" && !this.#isOld && /doesn't exist on type/.test(words)) {
      this.#isOld = true;
      return this.askForSeveral(schema, query, variables);
    }
    // What is missing for a reason that is known, such as a number that nothing has, is simply null.
    const isLook = !text.trimStart().startsWith("mutation");
    const isExplained = errors.every(({ type }) => isLook && (type === "NOT_FOUND" || type === "FORBIDDEN"));
    const parsed = data && isExplained ? schema.safeParse(data) : undefined;
    const refusals = this.#findRefusals(data, errors);
    if (parsed?.success) return { data: parsed.data, refusals };
    if (errors.length === 0) return { data: this.#program.parse(schema, JSON.stringify(data ?? null)), refusals };
    const isForbidden = errors.some(({ type }) => type === "FORBIDDEN");
    // GitHub gives up like this on what takes it too long.
    const isFault = /^something went wrong/i.test(words);
    throw new ForgeError(
      isForbidden ? "forbidden" : isFault ? "unreachable" : "refused",
      explainRefusal(this.#program.brand, words),
    );
  }

  #findRefusals(data: unknown, errors: readonly GraphQlError[]): ReadonlyMap<string, ForgeError> {
    const names = isRecord(data) ? Object.keys(data).filter((name) => data[name] === null) : [];
    return new Map(
      names.flatMap((name) => {
        const error = errors.find(({ type, path: [place] = [name] }) => type === "FORBIDDEN" && place === name);
        return error ? [[name, new ForgeError("forbidden", explainRefusal(this.#program.brand, error.message))]] : [];
      }),
    );
  }
}
