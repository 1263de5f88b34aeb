import { git } from "./git.ts";
import { lookWithGit } from "./look-with-git.ts";
import { findRoots } from "./read-checkout.ts";

/** So often a repository that somebody looks at asks its remote what is new. */
export const fetchPauseMs = 3 * 60_000;

/** Settings by which a repository can name a program of its own: nobody has agreed to those by opening a folder. */
const program =
  /^(core\.(sshcommand|gitproxy|askpass)|credential\.|http\.|protocol\.|include|remote\..*\.(uploadpack|vcs|proxy))/i;
/** Nor does any other way lead to one. */
const env = { GIT_ALLOW_PROTOCOL: "https:http:ssh:git:file" };

/** Learns of what others have pushed, for checkouts that somebody looks at. Nobody hears of it when that can't be done. */
export class QuietFetch {
  /** By repository. */
  readonly #fetchedAt = new Map<string, number>();

  /** Answers whether there may be news. Worktrees share what one of them has fetched. */
  async run(cwd: string): Promise<boolean> {
    const { mainRoot } = (await findRoots(cwd)) ?? {};
    if (!mainRoot || Date.now() - (this.#fetchedAt.get(mainRoot) ?? 0) < fetchPauseMs) return false;
    this.#fetchedAt.set(mainRoot, Date.now());
    const names = (await git(cwd, ["config", "--list", "--show-scope", "--name-only", "-z"])).split("\0");
    const own = names.filter((_, index) => /^(local|worktree)$/.test(names[index - 1] ?? ""));
    if (own.some((name) => program.test(name)) || !own.some((name) => /^remote\./i.test(name))) return false;
    await lookWithGit(cwd, ["fetch", "--quiet", "--no-auto-maintenance", "--no-recurse-submodules"], { env });
    return true;
  }
}
