import type { z } from "zod";
import { isRecord } from "../../../src/base/is-record.ts";
import { parseJson } from "../../../src/base/parse-json.ts";
import { FORGE_BRAND_LABELS } from "../../../src/protocol/forge-links.ts";
import { explainRefusal } from "./explain-refusal.ts";
import { ForgeError } from "./forge-error.ts";
import type { ForgeSite } from "./forge-module.ts";
import { runForgeProgram, type ProgramOutcome } from "./run-forge-program.ts";
import { SiteLine } from "./site-line.ts";

export interface ForgeCall {
  /** "GET" when left out. */
  method?: "POST" | "PUT" | "PATCH" | "DELETE";
  /** Below the forge's API, without a slash at its beginning. Each name in it has to be encoded (`encodeURIComponent`). */
  path: string;
  /** Travels as JSON, through standard input. */
  body?: object;
}

/** How one of the forges' programs passes a request on. All of them hold the person's sign-in: no token is read here. */
export interface ProgramWays {
  /** Its name, and the arguments for this call. The body comes through standard input. */
  buildCommand(site: ForgeSite, call: ForgeCall): readonly [string, ...string[]];
  /**
   * What it gets besides the environment of the user's own programs; undefined takes a variable away. A token in the
   * environment must go to no other site than the one that it is meant for.
   */
  buildEnvironment(site: ForgeSite): Record<string, string | undefined>;
  /** For a program that can't print the status line and the headers. */
  readOutcome?(outcome: ProgramOutcome): ForgeReply | undefined;
}

/** What the site has answered: nothing that it refused. */
export interface ForgeReply {
  status: number;
  /** By their names in lower case. */
  headers: ReadonlyMap<string, string>;
  text: string;
}

/** Asks one site by a forge's own program. Whatever fails does so with a `ForgeError`. */
export class ForgeProgram {
  readonly site: ForgeSite;
  readonly brand: string;
  readonly #ways: ProgramWays;
  readonly #folder: string;
  readonly #line: SiteLine;

  /** `folder` is where the program runs: one of the daemon's own. */
  constructor(ways: ProgramWays, site: ForgeSite, folder: string) {
    this.site = site;
    this.brand = FORGE_BRAND_LABELS[site.forge];
    this.#ways = ways;
    this.#folder = folder;
    this.#line = new SiteLine(this.brand);
  }

  async read<Schema extends z.ZodType>(schema: Schema, call: ForgeCall | string): Promise<z.infer<Schema>> {
    const { text } = await this.ask(typeof call === "string" ? { path: call } : call);
    return this.parse(schema, text);
  }

  parse<Schema extends z.ZodType>(schema: Schema, text: string): z.infer<Schema> {
    try {
      return schema.parse(JSON.parse(text));
    } catch (error) {
      console.warn(`[Forge] ${this.site.host} has answered something unexpected:`, error);
      throw new ForgeError("unreachable", `${this.brand} has answered something that this host doesn't understand.`);
    }
  }

  /** One request. An answer that is a refusal fails, with the forge's own words and the answer's status. */
  ask(call: ForgeCall): Promise<ForgeReply> {
    return this.#line.run(async () => {
      const outcome = await runForgeProgram({
        command: this.#ways.buildCommand(this.site, call),
        env: this.#ways.buildEnvironment(this.site),
        folder: this.#folder,
        input: call.body && JSON.stringify(call.body),
      });
      const reply = this.#ways.readOutcome?.(outcome) ?? readReply(outcome.stdout);
      if (!reply) throw this.#explainSilence(outcome);
      if (reply.status >= 400) throw this.#explainRefusal(reply);
      return reply;
    });
  }

  /** For a forge that says "too many" in another way than by the status of its answer. */
  leaveInPeace({ headers }: Pick<ForgeReply, "headers">): ForgeError {
    return this.#line.leaveInPeace(findPeace(headers));
  }

  /** The program has got no answer. */
  #explainSilence({ stderr, stdout, exitCode }: ProgramOutcome): ForgeError {
    const output = stderr.trim() || stdout.trim() || `exit code ${exitCode}`;
    // Which address was asked is of no use to anybody, and hides the reason.
    const words = output.replace(/\b[A-Z][a-z]+ "https?:[^"]*": /, "").slice(0, 500);
    const [program] = this.#ways.buildCommand(this.site, { path: "" });
    if (/unknown command "?api|no help topic for '?api|flag provided but not defined/i.test(words)) {
      return new ForgeError(
        "tooOld",
        `The program "${program}" on this host is too old for this. Install a newer one.`,
      );
    }
    if (/auth login|login configured|login name .* does not exist/i.test(words)) {
      return new ForgeError("signedOut", `Nobody is signed in to ${this.site.host} on this host.`);
    }
    return new ForgeError("unreachable", `${this.site.host} can't be reached from this host: ${words}`);
  }

  #explainRefusal({ status, headers, text }: ForgeReply): ForgeError {
    const words = findWords(text);
    const { host } = this.site;
    if (status === 429 || (status === 403 && (isSpent(headers) || /rate limit/i.test(words)))) {
      return this.leaveInPeace({ headers });
    }
    if (status === 401) {
      return new ForgeError("signedOut", `${host} doesn't accept this host's sign-in any more. Sign in again.`, status);
    }
    if (status >= 500) {
      return new ForgeError("unreachable", `${this.brand} can't answer at the moment (${words || status}).`, status);
    }
    if (status === 404) {
      return new ForgeError("notFound", `${host} has no such thing, or you may not see it.`, status);
    }
    const kind = status === 403 ? "forbidden" : "refused";
    return new ForgeError(kind, explainRefusal(this.brand, words || `HTTP ${status}`), status);
  }
}

/** The status line, the headers, an empty line, and the body. */
export function readReply(output: string): ForgeReply | undefined {
  const head = /^HTTP\/\S+ (\d{3})[^\n]*\n([^]*?)\r?\n\r?\n/.exec(output);
  if (!head) return undefined;
  const headers = head[2]!.split(/\r?\n/).map((line) => {
    const colon = line.indexOf(":");
    return [line.slice(0, colon).trim().toLowerCase(), line.slice(colon + 1).trim()] as const;
  });
  return { status: Number(head[1]), headers: new Map(headers), text: output.slice(head[0].length) };
}

const isSpent = (headers: ReadonlyMap<string, string>) =>
  headers.has("retry-after") || headers.get("x-ratelimit-remaining") === "0";

/** In milliseconds; nothing when the forge doesn't say. */
function findPeace(headers: ReadonlyMap<string, string>): number | undefined {
  const after = Number(headers.get("retry-after") ?? Number.NaN);
  if (after >= 0) return after * 1000;
  const reset = Number(headers.get("x-ratelimit-reset") ?? headers.get("ratelimit-reset") ?? Number.NaN);
  return reset > 0 ? Math.max(0, reset * 1000 - Date.now()) : undefined;
}

/** Forges put their reason into several places, GitLab as a list for each field. */
function findWords(text: string): string {
  const answer = parseJson(text);
  if (answer === undefined) return /^\s*</.test(text) ? "" : text.trim().slice(0, 300); // Not a whole page.
  return [...new Set(collectWords(answer))].join(": ").slice(0, 500);
}

function collectWords(value: unknown): string[] {
  if (typeof value === "string") return [value];
  if (Array.isArray(value)) return value.flatMap(collectWords);
  if (!isRecord(value)) return [];
  const { message, error, errors, ...fields } = value;
  const known = [message, error, errors].flatMap(collectWords);
  // What is wrong with which field.
  return known.length > 0
    ? known
    : Object.entries(fields).flatMap(([name, of]) =>
        Array.isArray(of) ? [`${name}: ${collectWords(of).join(", ")}`] : [],
      );
}
