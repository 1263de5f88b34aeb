import { toErrorMessage } from "../../../src/base/error-message.ts";
import { setStart } from "../checkouts/find-base.ts";
import type { World } from "../world.ts";

/** From now on compares each branch with what its open request goes into: people and forges change that, too. */
export function followTargets({ forge, checkouts }: Pick<World, "forge" | "checkouts">): void {
  async function follow(cwd: string): Promise<void> {
    const { status } = forge.get(cwd) ?? {};
    const branch = checkouts.get(cwd)?.branch;
    if (status?.state !== "open" || !status.baseRefName || !branch) return;
    if (await setStart(cwd, branch, status.baseRefName)) await checkouts.refresh(cwd);
  }
  forge.changes.add((cwd) => {
    follow(cwd).catch((error: unknown) => console.warn(`[Forge] ${cwd} keeps its base. ${toErrorMessage(error)}`));
  });
}
