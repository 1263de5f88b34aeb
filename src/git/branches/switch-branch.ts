import type { TFunction } from "i18next";
import { toErrorMessage } from "@/base/error-message";
import type { DaemonClient } from "@/client/daemon-client";
import type { ConfirmDialogOptions } from "@/device/confirm-dialog-options";
import type { ToastApi } from "@/ui/overlays/toast-host";

interface Deps {
  client: Pick<DaemonClient, "checkoutSwitchBranch" | "stashSave" | "stashList" | "stashPop">;
  cwd: string;
  /** Resolves when everything that shows the checkout is up to date. */
  refresh: () => Promise<void>;
  confirm: (question: ConfirmDialogOptions) => Promise<boolean>;
  toast: Pick<ToastApi, "show" | "error">;
  t: TFunction;
}

/** Changes that are in the way are put away first if the person agrees, and offered again on their branch. */
export async function switchBranch(deps: Deps, { from, to }: { from: string; to: string }): Promise<void> {
  if (from === to) return;
  const { client, cwd, refresh, toast, t } = deps;
  try {
    const { error } = await client.checkoutSwitchBranch(cwd, to, undefined, { branch: from });
    if (error?.message.toLowerCase().includes("uncommitted")) return await stashAndSwitch(deps, { from, to });
    if (error) return toast.error(error.message);
    await refresh();
  } catch (error) {
    return toast.error(toErrorMessage(error) || t("branchSwitcher.failedToSwitch"));
  }
  await offerStash(deps, to);
}

async function stashAndSwitch(deps: Deps, { from, to }: { from: string; to: string }): Promise<void> {
  const { client, cwd, refresh, confirm, toast, t } = deps;
  const mayStash = await confirm({
    title: t("branchSwitcher.uncommittedTitle"),
    message: t("branchSwitcher.uncommittedMessage"),
    confirmLabel: t("branchSwitcher.stashAndSwitch"),
    cancelLabel: t("common.actions.cancel"),
  });
  if (!mayStash) return;
  let isStashed = false;
  try {
    const saved = await client.stashSave(cwd, { branch: from, shown: { branch: from } });
    if (saved.error) return toast.error(saved.error.message);
    isStashed = true;
    await refresh();
    const { error } = await client.checkoutSwitchBranch(cwd, to, undefined, { branch: from });
    if (!error) return await refresh();
    toast.error(error.message);
  } catch (error) {
    toast.error(toErrorMessage(error) || t("branchSwitcher.failedToStash"));
  }
  // The person is still on the old branch, and the changes have vanished from it.
  if (isStashed) await offerStash(deps, from);
}

/** Offers what was put away on this branch. Says nothing where there is nothing, or where the host does not answer. */
async function offerStash({ client, cwd, refresh, confirm, toast, t }: Deps, branch: string): Promise<void> {
  const list = async () => (await client.stashList(cwd, { ruvakOnly: true })).entries;
  let isWanted = false;
  try {
    const offered = (await list()).find((entry) => entry.branch === branch);
    if (!offered) return;
    isWanted = await confirm({
      title: t("branchSwitcher.restoreStashTitle"),
      message: t("branchSwitcher.restoreStashMessage"),
      confirmLabel: t("branchSwitcher.restore"),
      cancelLabel: t("branchSwitcher.later"),
    });
    if (!isWanted) return;
    // All worktrees of a repository share one list of stashes, and agents add to it too: since the question was
    // asked, this one may have got another number.
    const found = (await list()).find((entry) => entry.branch === branch && entry.message === offered.message);
    if (!found) return;
    const { error } = await client.stashPop(cwd, found.index, undefined, { branch, commit: found.commit });
    if (error) toast.error(error.message);
    else toast.show(t("branchSwitcher.stashRestored"));
    await refresh();
  } catch (error) {
    // A person who has not asked for the changes need not hear that they could not be looked for.
    if (isWanted) toast.error(toErrorMessage(error));
  }
}
