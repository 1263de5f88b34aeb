import { ForgeProgram, type ProgramWays } from "../forge-program.ts";
import { findIfInstalled } from "../forge-error.ts";
import type { ForgeAccess, ForgeConnection, ForgeModule, ForgeSite } from "../forge-module.ts";
import { runForgeProgram, without } from "../run-forge-program.ts";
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
    ...(!isTokenFor(host) && without(tokens)),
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
    const command = ["gh", "config", "get", "user", "--host", site.host] as const;
    const outcome = await findIfInstalled(runForgeProgram({ command, env: quiet, folder: this.#folder }));
    if (!outcome) return "cli_missing";
    const isKnown = outcome.exitCode === 0 && outcome.stdout.trim() !== "";
    return isKnown || (isTokenFor(site.host) && tokens.some((name) => process.env[name]))
      ? "authenticated"
      : "unauthenticated";
  }

  connect(site: ForgeSite): ForgeConnection {
    return new GitHub(new ForgeProgram(ways, site, this.#folder));
  }
}
