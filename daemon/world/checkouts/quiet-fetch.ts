import { prepareLook, readSettings } from "./look-with-git.ts";
import { findRoots } from "./read-checkout.ts";

/** How often a repository that is on screen asks its remote what is new. */
export const fetchPauseMs = 3 * 60_000;

/** Settings by which a repository can name a program of its own. Opening a folder must not be enough to run it. */
const program =
  /^(core\.(sshcommand|gitproxy|askpass)|credential\.|http\.|protocol\.|include|remote\..*\.(uploadpack|vcs|proxy))/i;
/** Git's other ways to a remote can start programs too. */
const env = { GIT_ALLOW_PROTOCOL: "https:http:ssh:git:file" };

/** Learns of what others have pushed, for checkouts that are on screen. A failure is not reported. */
export class QuietFetch {
  /** By repository. */
  readonly #fetchedAt = new Map<string, number>();

  /** Answers whether there may be news. Worktrees share what one of them has fetched. */
  async run(cwd: string): Promise<boolean> {
    const { mainRoot } = (await findRoots(cwd)) ?? {};
    if (!mainRoot || Date.now() - (this.#fetchedAt.get(mainRoot) ?? 0) < fetchPauseMs) return false;
    this.#fetchedAt.set(mainRoot, Date.now());
    const settings = await readSettings(cwd);
    const own = settings.filter(({ isRepositorys }) => isRepositorys).map(({ name }) => name);
    if (own.some((name) => program.test(name)) || !own.some((name) => /^remote\./i.test(name))) return false;
    const look = await prepareLook(cwd, settings);
    await look(["fetch", "--quiet", "--no-auto-maintenance", "--no-recurse-submodules"], { env });
    return true;
  }
}
