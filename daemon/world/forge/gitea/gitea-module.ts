import { z } from "zod";
import { parseJson } from "../../../../src/base/parse-json.ts";
import { readUrl } from "../../../../src/base/read-url.ts";
import { findIfInstalled } from "../forge-error.ts";
import type { ForgeAccess, ForgeConnection, ForgeModule, ForgeSite } from "../forge-module.ts";
import { ForgeProgram, readReply, type ForgeReply } from "../forge-program.ts";
import { runForgeProgram, without, type ProgramOutcome } from "../run-forge-program.ts";
import { Gitea } from "./gitea.ts";

const LoginsSchema = z.array(z.object({ name: z.string(), url: z.string(), ssh_host: z.string().catch("") }));
type Login = z.infer<typeof LoginsSchema>[number];

/** Where "tea" is the name of an editor, the program has the other. */
const names = ["tea-cli", "tea"];
/** A sign-in by these would come before the one that is named. */
const variables = ["GITEA_TOKEN", "GITEA_INSTANCE_URL", "GITEA_INSTANCE_INSECURE", "GH_TOKEN", "GITHUB_TOKEN", "DEBUG"];
const env = without(variables);

/** Gitea and what came from it, which speak one language. All are asked by the program `tea`. */
export class GiteaModule implements ForgeModule {
  readonly forges = ["gitea", "forgejo", "codeberg"] as const;
  readonly #folder: string;
  #program = names[0]!;
  /** Known to be new enough. */
  #able: string | undefined;
  /** By the site's address. */
  readonly #logins = new Map<string, string>();

  constructor(folder: string) {
    this.#folder = folder;
  }

  async findAccess(site: ForgeSite): Promise<ForgeAccess> {
    const logins = await this.#readLogins();
    const login = logins?.find((each) => isAt(each, site));
    if (login) this.#logins.set(site.url, login.name);
    else this.#logins.delete(site.url);
    return logins ? (login ? "authenticated" : "unauthenticated") : "cli_missing";
  }

  connect(site: ForgeSite): ForgeConnection {
    const ways = {
      // The program knows its sites by names that people give them.
      buildCommand: (
        { url }: ForgeSite,
        { method = "GET", path, body }: { method?: string; path: string; body?: object },
      ) =>
        [
          this.#program,
          "api",
          "--login",
          this.#logins.get(url) ?? "",
          "--include",
          "--method",
          method,
          ...(body ? ["--data", "@-"] : []),
          path,
        ] as const,
      buildEnvironment: () => env,
      readOutcome,
    };
    return new Gitea(new ForgeProgram(ways, site, this.#folder));
  }

  /** Nothing without the program. Where there are two, the one that can pass on requests is the newer. */
  async #readLogins(): Promise<Login[] | undefined> {
    let older: Login[] | undefined;
    for (const name of names) {
      const listed = await this.#run(name, "login", "list", "--output", "json");
      const logins = LoginsSchema.safeParse(parseJson(listed?.stdout ?? "")).data;
      if (!logins) continue;
      if (!older) this.#program = name;
      older ??= logins;
      if (this.#able !== name && (await this.#run(name, "api", "--help"))?.exitCode !== 0) continue;
      this.#program = name;
      this.#able = name;
      return logins;
    }
    return older;
  }

  #run(...command: [string, ...string[]]): Promise<ProgramOutcome | undefined> {
    return findIfInstalled(runForgeProgram({ command, env, folder: this.#folder }));
  }
}

/** The port of a remote over SSH is not that of the web pages, so the site may have none where the sign-in has one. */
function isAt({ url, ssh_host }: Login, { host }: ForgeSite): boolean {
  const page = readUrl(url);
  return host === page?.host || host === page?.hostname || (ssh_host !== "" && host === ssh_host.replace(/:\d+$/, ""));
}

/** The status line and the headers come apart from the body, which so can be handed on to other programs. */
function readOutcome({ stdout, stderr }: ProgramOutcome): ForgeReply | undefined {
  // There can be warnings before them.
  const [head = ""] = /^HTTP\/[^]*/m.exec(stderr) ?? [];
  const reply = readReply(`${head}\n\n`);
  return reply && { ...reply, text: stdout };
}
