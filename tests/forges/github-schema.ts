/*
 * Checks queries against GitHub's schema, which is built at the first call and then kept. Text
 * that can't be parsed throws instead of giving faults.
 */
import { schema } from "@octokit/graphql-schema";
import { buildSchema, parse, validate, type GraphQLSchema } from "graphql";

let built: GraphQLSchema | undefined;

/** GitHub's own, as it publishes it. */
export const readGitHubSchema = (): GraphQLSchema => (built ??= buildSchema(schema.idl, { assumeValid: true }));

export const findFaults = (query: string): string[] =>
  validate(readGitHubSchema(), parse(query)).map(({ message }) => message);
