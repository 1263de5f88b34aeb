/*
 * These tests send checkout updates through the real message schema into
 * `applyCheckoutStatusUpdateFromEvent`, then read a real `QueryClient` to see what was stored,
 * marked old or dropped. The first walks one cache through four updates, so each expectation
 * depends on what the earlier ones left there. The second mounts observers to count how often data
 * that was only told is still asked for.
 */
import { QueryClient, QueryObserver } from "@tanstack/query-core";
import { expect, test, vi } from "vitest";
import { CheckoutStatusUpdateSchema } from "@/protocol/checkout-messages";
import { applyCheckoutStatusUpdateFromEvent } from "./apply-checkout-status";
import {
  agentCommandsQueryKey,
  checkoutCommitsQueryKey,
  checkoutPrStatusQueryKey,
  checkoutStatusQueryKey,
  prPaneTimelineQueryKey,
} from "./query-keys";

const serverId = "host";
const cwd = "/w";

/** `prStatus` as far as it matters. */
function tell(queryClient: QueryClient, currentBranch: string, prStatus?: object): void {
  // The request id differs on each call, so two equal pull request statuses match only if the
  // comparison leaves it out.
  const status = { cwd, requestId: `${Math.random()}`, error: null };
  const git = { isGit: true, repoRoot: cwd, isDirty: false, baseRef: null, aheadBehind: null, remoteUrl: null };
  const origin = { aheadOfOrigin: null, behindOfOrigin: null, hasRemote: false, isRuvakOwnedWorktree: false };
  const pr = prStatus && { ...status, status: null, githubFeaturesEnabled: true, ...prStatus };
  const payload = { ...status, ...git, ...origin, currentBranch, prStatus: pr };
  const message = CheckoutStatusUpdateSchema.parse({ type: "checkout_status_update", payload });
  applyCheckoutStatusUpdateFromEvent({ queryClient, serverId, message });
}

test("what a host tells of a checkout is in its place at once, and makes old what depends on it", () => {
  const queryClient = new QueryClient();
  const commits = checkoutCommitsQueryKey(serverId, cwd);
  const pane = prPaneTimelineQueryKey({ serverId, cwd, prNumber: 1 });
  const commands = agentCommandsQueryKey({ serverId, agentId: "", draftConfig: { provider: "p", cwd } });

  /** Gives what became old: the commits, the pull request's pane, the commands of agents yet to be made. */
  function push(currentBranch: string, prStatus?: object): boolean[] {
    // Storing data also clears a query's invalidated mark, so each push starts with fresh entries
    // and shows only its own effect.
    for (const key of [commits, pane, commands]) queryClient.setQueryData(key, "held");
    tell(queryClient, currentBranch, prStatus);
    const isOld = (key: readonly unknown[]) => queryClient.getQueryState(key)!.isInvalidated;
    // Draft commands are reset, not just marked old, so their sign is that the data is gone.
    return [isOld(commits), isOld(pane), queryClient.getQueryData(commands) === undefined];
  }

  expect(push("main")).toEqual([true, false, true]);
  // An unknown state falls back to "authenticated", because `githubFeaturesEnabled` is true. The
  // next push names that state outright and finds nothing changed, so the pane stays fresh.
  expect(push("main", { authState: "no idea" })).toEqual([true, true, false]);
  expect(push("main", { authState: "authenticated" })).toEqual([true, false, false]);
  expect(push("other", { authState: "cli_missing" })).toEqual([true, true, true]);
  expect(queryClient.getQueryData(checkoutStatusQueryKey(serverId, cwd))).toMatchObject({ currentBranch: "other" });
  expect(queryClient.getQueryData(checkoutPrStatusQueryKey(serverId, cwd))).toMatchObject({ authState: "cli_missing" });
});

test("a checkout that the host has told of is asked for once when it is first shown", async () => {
  // With an infinite stale time, mounting an observer over held data fetches only if that data was
  // invalidated.
  const queryClient = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity } } });
  const queryKey = checkoutStatusQueryKey(serverId, cwd);
  const ask = vi.fn<() => object>(() => ({ currentBranch: "asked" }));
  const show = () => new QueryObserver(queryClient, { queryKey, queryFn: ask }).subscribe(() => {});
  tell(queryClient, "main");
  // The second update must carry the mark over, since storing its data alone would clear it and
  // the first showing would not ask.
  tell(queryClient, "other");
  const hide = show();
  await vi.waitFor(() => expect(queryClient.getQueryData(queryKey)).toEqual({ currentBranch: "asked" }));
  hide();
  // The answer has cleared the mark by now, so this update leaves the data fresh and showing it
  // again asks nothing.
  tell(queryClient, "main");
  show();
  expect(ask).toHaveBeenCalledOnce();
});
