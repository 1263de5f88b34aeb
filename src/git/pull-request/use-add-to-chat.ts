/*
 * Gives a pane the actions that turn comments, reviews, threads and checks into attachments of a
 * workspace. All of them end in add, which drops whatever yields no attachment. Comments, reviews
 * and threads are described from the data at hand, while a check first asks the host for its
 * details and is marked as loading until its attachment is stored.
 */
import { useState } from "react";
import type { CheckoutCheckDetails } from "@/protocol/pull-request-messages";
import { requireClient } from "@/session/require-client";
import { useHostFeature } from "@/session/host-features";
import { workspaceAttachmentsStore } from "@/session/workspace-attachments/workspace-attachments-store";
import type { ForgeContextAttachment } from "@/session/composer-attachment";
import { useToast } from "@/ui/overlays/toast";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import {
  buildPullRequestActivityContextAttachment,
  buildPullRequestCheckContextAttachment,
  buildPullRequestThreadContextAttachment,
} from "./context-attachments";
import type { PrPaneCheck, PrPaneData } from "./pull-request";
import type { PrPaneActivity, PrThreadEntry, PrTimelineEntry } from "./timeline";

interface Place {
  serverId: string;
  cwd: string;
  /** Whose composers get what is added. */
  scopeKey: string;
}

type Request = Pick<PrPaneData, "forge" | "number" | "title" | "url" | "repoOwner" | "repoName">;

/** Hands parts of a pull request to the workspace's chat. Whatever is added twice stands there once. */
export function useAddToChat({ serverId, cwd, scopeKey }: Place, request: Request) {
  // Keys instead of one flag, because several checks can be loading at once.
  const [loadingCheckKeys, setLoadingCheckKeys] = useState<ReadonlySet<string>>(new Set());
  const toast = useToast();
  const isCompact = useIsCompactFormFactor();
  const knowsEveryForge = useHostFeature(serverId, "forgeCheckDetails");
  const knowsGithub = useHostFeature(serverId, "githubCheckDetails");

  function add(attachments: readonly (ForgeContextAttachment | null)[]): void {
    // An approval without text, for one, is described as null. If nothing else is added with it,
    // neither the store nor the toast is touched.
    const added = attachments.filter((attachment) => attachment !== null);
    for (const attachment of added)
      workspaceAttachmentsStore.getState().addWorkspaceAttachment({ scopeKey, attachment });
    // In a compact window the pane lies over the chat, and the new attachment can't be seen.
    if (isCompact && added.length > 0) toast.show("Added to chat");
  }

  const describe = (item: PrPaneActivity | PrThreadEntry) =>
    item.kind === "thread"
      ? buildPullRequestThreadContextAttachment(request, item)
      : buildPullRequestActivityContextAttachment(request, item);

  /** Null for a check that has no log, or none that can be had. */
  async function fetchDetails({ provider, detailRef }: PrPaneCheck): Promise<CheckoutCheckDetails | null> {
    const { repoOwner, repoName, number: changeRequestNumber } = request;
    if (!detailRef || !repoOwner || !repoName) return null;
    // A host that knows just the GitHub call can still answer, but only for checks of GitHub.
    if (!knowsEveryForge && !(knowsGithub && provider === "github")) return null;
    // Spreading detailRef passes on checkRunId, workflowRunId or both, whichever the check has.
    const asked = { cwd, repoOwner, repoName, ...detailRef, changeRequestNumber };
    const client = requireClient(serverId);
    const { success, details } = await (knowsEveryForge
      ? client.checkoutForgeGetCheckDetails(asked)
      : client.checkoutGithubGetCheckDetails(asked));
    return success ? details : null;
  }

  async function addCheck(check: PrPaneCheck): Promise<void> {
    const { key } = check;
    // React would not notice a change inside the old set, so a new one is made. It starts from the
    // latest state, as other checks may have begun or ended since this render.
    setLoadingCheckKeys((keys) => new Set(keys).add(key));
    const details = await fetchDetails(check).catch(() => null); // What is known of the check is added all the same.
    // If requireClient throws, the async function turns that into a rejection, so a missing client
    // also arrives here as null details.
    add([buildPullRequestCheckContextAttachment(request, check, details)]);
    // Takes out this key alone, so other checks that are still being fetched stay marked.
    setLoadingCheckKeys((keys) => new Set([...keys].filter((other) => other !== key)));
  }

  return {
    loadingCheckKeys,
    addItem: (item: PrPaneActivity | PrThreadEntry) => add([describe(item)]),
    addAll: (entries: readonly PrTimelineEntry[]) => add(listOpenItems(entries).map(describe)),
    // The caller gets no promise to wait for; progress shows in loadingCheckKeys.
    addCheck: (check: PrPaneCheck) => void addCheck(check),
  };
}

/**
 * A thread whose forge doesn't say whether it is resolved counts as open, so addAll includes it.
 */
const isOpen = (thread: PrThreadEntry) => thread.isResolved !== true;

/** Everything but the threads that are settled. */
function listOpenItems(entries: readonly PrTimelineEntry[]): (PrPaneActivity | PrThreadEntry)[] {
  return entries.flatMap((entry): (PrPaneActivity | PrThreadEntry)[] => {
    if (entry.kind === "single") return [entry.activity];
    // A review with one settled and one open thread gives two items, the review first. The review
    // itself stays even when all its threads are settled.
    return entry.kind === "thread" ? [entry].filter(isOpen) : [entry.review, ...entry.threads.filter(isOpen)];
  });
}
