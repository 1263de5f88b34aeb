import { findIfInstalled } from "../forge-error.ts";
import type { ForgeAccess, ForgeConnection, ForgeModule, ForgeSite } from "../forge-module.ts";
import { ForgeProgram, type ProgramWays } from "../forge-program.ts";
import { runForgeProgram, without } from "../run-forge-program.ts";
import { GitLab } from "./gitlab.ts";

const hostVariables = ["GITLAB_HOST", "GITLAB_URI", "GL_HOST"];
const tokens = ["GITLAB_TOKEN", "GITLAB_ACCESS_TOKEN", "OAUTH_TOKEN"];

/** A token in the environment is meant for the company's own site, or for the one that is named beside it. */
function isEnvironmentFor(host: string): boolean {
  const named = hostVariables.map((name) => process.env[name]).find(Boolean) ?? "gitlab.com";
  return host === named.replace(/^https?:\/\//, "").replace(/\/.*$/, "");
}

const buildEnvironment = ({ host }: ForgeSite) => ({
  ...without([...hostVariables, "DEBUG", "GLAB_DEBUG_HTTP"]),
  GLAB_CHECK_UPDATE: "false",
  // Newer versions would tell the site of each call by another one.
  GLAB_SEND_TELEMETRY: "false",
  // `glab` would send them to any site.
  ...(!isEnvironmentFor(host) && without([...tokens, "GITLAB_API_HOST"])),
  // Its option for this takes no port.
  GITLAB_HOST: host,
});

const ways: ProgramWays = {
  buildCommand: (_, { method = "GET", path, body }) => [
    "glab",
    "api",
    "--include",
    "--method",
    method,
    path,
    ...(body ? ["--header", "content-type: application/json", "--input", "-"] : []),
  ],
  buildEnvironment,
};

/** GitLab, asked by its own program `glab`. */
export class GitLabModule implements ForgeModule {
  readonly forges = ["gitlab"] as const;
  readonly #folder: string;

  constructor(folder: string) {
    this.#folder = folder;
  }

  async findAccess(site: ForgeSite): Promise<ForgeAccess> {
    const isSignedIn = await findIfInstalled(this.#isSignedIn(site));
    return isSignedIn === undefined ? "cli_missing" : isSignedIn ? "authenticated" : "unauthenticated";
  }

  connect(site: ForgeSite): ForgeConnection {
    return new GitLab(new ForgeProgram(ways, site, this.#folder));
  }

  async #isSignedIn(site: ForgeSite): Promise<boolean> {
    if (isEnvironmentFor(site.host) && tokens.some((name) => process.env[name])) {
      await this.#run(site, ["--version"]);
      return true;
    }
    const user = await this.#run(site, ["config", "get", "user", "--host", site.host]);
    if (user.trim()) return true;
    // A sign-in by hand can lack the name. This asks only a site that the person has told the program of.
    const status = await this.#run(site, ["auth", "status", "--hostname", site.host]);
    return !/not been authenticated|no token/i.test(status);
  }

  async #run(site: ForgeSite, args: readonly string[]): Promise<string> {
    // No token of the environment: this is not to find out whether any would do.
    const env = { ...buildEnvironment(site), ...without(tokens) };
    const { stdout, stderr } = await runForgeProgram({ command: ["glab", ...args], env, folder: this.#folder });
    return stdout + stderr;
  }
}
