import { ForgeProgram, type ProgramWays } from "../forge-program.ts";
import { ForgeError } from "../forge-error.ts";
import type { Forge, ForgeAccess, ForgeModule, ForgeSite } from "../forge-module.ts";
import { runForgeProgram } from "../run-forge-program.ts";
import { GitHub } from "./github.ts";

/** A token in the environment is meant for the company's own site, or for the one that GH_HOST names. */
const isTokenFor = (host: string) => host === "github.com" || host === process.env["GH_HOST"];

/** What would have `gh` say more than was asked, or ask another site. */
const quiet = {
  GH_DEBUG: undefined,
  DEBUG: undefined,
  GH_REPO: undefined,
  GH_HOST: undefined,
  GH_NO_UPDATE_NOTIFIER: "1",
};
const tokens = ["GH_TOKEN", "GITHUB_TOKEN", "GH_ENTERPRISE_TOKEN", "GITHUB_ENTERPRISE_TOKEN"];

const ways: ProgramWays = {
  buildCommand: ({ host }, { method = "GET", path, body }) => [
    "gh",
    "api",
    "--include",
    "--hostname",
    host,
    "--method",
    method,
    path,
    ...(body ? ["--input", "-"] : []),
  ],
  buildEnvironment: ({ host }) => ({
    ...quiet,
    // `gh` would send them to any site.
    ...(!isTokenFor(host) && Object.fromEntries(tokens.map((name) => [name, undefined]))),
  }),
};

/** GitHub, asked by its own program `gh`. */
export class GitHubModule implements ForgeModule {
  readonly forges = ["github"] as const;
  readonly #folder: string;

  constructor(folder: string) {
    this.#folder = folder;
  }

  async findAccess(site: ForgeSite): Promise<ForgeAccess> {
    try {
      const command = ["gh", "config", "get", "user", "--host", site.host] as const;
      const { exitCode, stdout } = await runForgeProgram({ command, env: quiet, folder: this.#folder });
      const isKnown = exitCode === 0 && stdout.trim() !== "";
      return isKnown || (isTokenFor(site.host) && tokens.some((name) => process.env[name]))
        ? "authenticated"
        : "unauthenticated";
    } catch (error) {
      if (error instanceof ForgeError && error.kind === "missing") return "cli_missing";
      throw error;
    }
  }

  connect(site: ForgeSite): Forge {
    return new GitHub(new ForgeProgram(ways, site, this.#folder));
  }
}
