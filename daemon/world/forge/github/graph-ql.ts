import type { z } from "zod";
import { explainRefusal } from "../explain-refusal.ts";
import { ForgeError } from "../forge-error.ts";
import type { ForgeProgram } from "../forge-program.ts";
import { GraphQlSchema } from "./answers.ts";

/** Asks in GitHub's query language, where an answer can hold errors beside what was found. */
export class GraphQl {
  readonly #program: ForgeProgram;
  /** A company's own server that lacks the newer fields. */
  #isOld = false;

  constructor(program: ForgeProgram) {
    this.#program = program;
  }

  async ask<Schema extends z.ZodType>(
    schema: Schema,
    query: string | ((age: { isOld: boolean }) => string),
    variables: object,
  ): Promise<z.infer<Schema>> {
    const text = typeof query === "string" ? query : query({ isOld: this.#isOld });
    const reply = await this.#program.ask({ method: "POST", path: "graphql", body: { query: text, variables } });
    const { data, errors = [] } = this.#program.parse(GraphQlSchema, reply.text);
    const words = errors.map(({ message }) => message).join(" ");
    if (errors.some(({ type }) => type === "RATE_LIMITED")) throw this.#program.leaveInPeace(reply);
    if (!data && typeof query !== "string" && !this.#isOld && /doesn't exist on type/.test(words)) {
      this.#isOld = true;
      return this.ask(schema, query, variables);
    }
    // What is missing for a reason that is known, such as a number that nothing has, is simply null.
    const isLook = !text.trimStart().startsWith("mutation");
    const isExplained = errors.every(({ type }) => isLook && (type === "NOT_FOUND" || type === "FORBIDDEN"));
    const parsed = data && isExplained ? schema.safeParse(data) : undefined;
    if (parsed?.success) return parsed.data;
    if (errors.length === 0) return this.#program.parse(schema, JSON.stringify(data ?? null));
    const isForbidden = errors.some(({ type }) => type === "FORBIDDEN");
    // GitHub gives up like this on what takes it too long.
    const isFault = /^something went wrong/i.test(words);
    throw new ForgeError(
      isForbidden ? "forbidden" : isFault ? "unreachable" : "refused",
      explainRefusal(this.#program.brand, words),
    );
  }
}
