import { z } from "zod";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import type { GithubRepository } from "../../../src/protocol/project-messages.ts";
import { ForgeError } from "../forge/forge-error.ts";
import { runForgeProgram } from "../forge/run-forge-program.ts";

const FoundSchema = z.array(
  z.object({
    node_id: z.string(),
    name: z.string(),
    full_name: z.string(),
    description: z.string().nullable(),
    visibility: z.enum(["public", "private", "internal"]).catch("private"),
    pushed_at: z.string().nullable(),
    clone_url: z.string(),
    ssh_url: z.string(),
  }),
);
type Found = z.infer<typeof FoundSchema>[number];

/** Of the account's repositories, those that were pushed to last. As many come at one go as the forge gives. */
const mostPages = 5;
const pageSize = 100;
/** In milliseconds. Whoever types goes on searching in what was found before. */
const lifetime = 5 * 60_000;
/** The tool's exit code when no account is signed in. */
const signInNeeded = 4;

/** The repositories that a person's own account on the forge can reach, also by way of others and of organisations. */
export class AccountRepositories {
  readonly #folder: string;
  #known: Promise<GithubRepository[]> | undefined;
  #readAt = 0;

  /** `folder` is where the forge's program runs: one of the daemon's own. */
  constructor(folder: string) {
    this.#folder = folder;
  }

  /** Those that hold all words of the query. */
  async search(query: string, limit: number) {
    const nothing: GithubRepository[] = [];
    try {
      const words = query.toLowerCase().split(/\s+/).filter(Boolean);
      const repositories = (await this.#read()).filter(({ nameWithOwner, description, cloneUrl }) => {
        const text = `${nameWithOwner} ${description ?? ""} ${cloneUrl}`.toLowerCase();
        return words.every((word) => text.includes(word));
      });
      return {
        status: "success" as const,
        available: true as const,
        error: null,
        repositories: repositories.slice(0, limit),
      };
    } catch (reason) {
      const kind = reason instanceof ForgeError ? reason.kind : undefined;
      if (kind === "missing") {
        const error = "Install the GitHub command-line tool on this host to search.";
        const answer = { status: "unavailable" as const, reason: "gh_missing" as const, available: false as const };
        return { ...answer, error, repositories: nothing };
      }
      const answer = { error: toErrorMessage(reason), repositories: nothing };
      if (kind === "signedOut") return { ...answer, status: "unauthenticated" as const, available: false as const };
      return { ...answer, status: "error" as const, available: true as const };
    }
  }

  #read(): Promise<GithubRepository[]> {
    if (this.#known && Date.now() - this.#readAt < lifetime) return this.#known;
    const known = this.#readAll();
    this.#readAt = Date.now();
    this.#known = known;
    known.catch(() => {
      if (this.#known === known) this.#known = undefined;
    });
    return known;
  }

  async #readAll(): Promise<GithubRepository[]> {
    const protocol = this.#readProtocol();
    const found: Found[] = [];
    for (let page = 1; page <= mostPages && found.length === (page - 1) * pageSize; page += 1) {
      const wanted = `affiliation=owner,collaborator,organization_member&sort=pushed&per_page=${pageSize}&page=${page}`;
      found.push(...FoundSchema.parse(JSON.parse(await this.#run("api", `user/repos?${wanted}`))));
    }
    const isSsh = (await protocol) === "ssh";
    return found.map(({ node_id: id, name, description, visibility, ...repository }) => ({
      id,
      name,
      nameWithOwner: repository.full_name,
      description,
      visibility,
      updatedAt: repository.pushed_at ?? "",
      cloneUrl: isSsh ? repository.ssh_url : repository.clone_url,
    }));
  }

  /** By which the person has told the tool to clone. */
  async #readProtocol(): Promise<string> {
    const host = process.env["GH_HOST"] ?? "github.com";
    return (await this.#run("config", "get", "git_protocol", "--host", host).catch(() => "")).trim();
  }

  /** The tool asks the site that the person has signed in to. */
  async #run(...args: string[]): Promise<string> {
    const command = ["gh", ...args] as const;
    const { stdout, stderr, exitCode } = await runForgeProgram({ command, env: {}, folder: this.#folder });
    if (exitCode === 0) return stdout;
    const words = stderr.trim() || `gh ended with exit code ${exitCode}.`;
    const isSignedOut = exitCode === signInNeeded || words.includes("HTTP 401");
    throw new ForgeError(isSignedOut ? "signedOut" : "refused", words);
  }
}
