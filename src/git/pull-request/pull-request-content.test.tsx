/*
 * Renders the pull request content together with the hook that feeds it, against a client made of
 * two mocks: one for the status, one for what was said. Each scenario is drawn in two places under
 * one query client, so the tests can tell that the places share their requests. They compare both
 * the visible texts and the number of calls, given as a pair of status and timeline requests.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render, screen, waitFor } from "@testing-library/react";
import { SafeAreaInsetsContext } from "react-native-safe-area-context";
import { expect, test, vi } from "vitest";
import "@/ui/register-themes";
import type { DaemonClient } from "@/client/daemon-client";
import { DaemonRpcError } from "@/client/errors";
import { IsPanelActiveContext } from "@/device/panel-activity";
import { sessionStore } from "@/session/session-store";
import { ToastProvider } from "@/ui/overlays/toast";
import { PullRequestContent } from "./pull-request-content";
import { usePrPaneData } from "./use-pr-pane-data";

// Without a connected host the queries would have to wait, and the mocks would not be called.
vi.mock("@/host-runtime/use-host-runtime", () => ({ useHostRuntimeIsConnected: () => true }));

const status = {
  number: 12,
  url: "https://x.y/12",
  title: "Vouchers",
  state: "open",
  isMerged: false,
  isDraft: false,
  checks: [],
  repoOwner: "o",
  repoName: "r",
};
const comment = { kind: "comment", id: "1", author: "Ana", body: "Why?", createdAt: Date.now(), url: "" };
/**
 * The code is what sets this failure apart from an ordinary one: a test below expects no retry
 * button for it and no second timeline request.
 */
const tooOld = new DaemonRpcError({
  requestId: "1",
  error: "No.",
  requestType: "pull_request_timeline_request",
  code: "unknown_schema",
});

const noInsets = { top: 0, right: 0, bottom: 0, left: 0 };

/**
 * Joins hook and content the way the panel does, so that loading, errors and gaps come from the
 * real hook and not from a made-up state.
 */
function Place({ cwd }: { cwd: string }) {
  return <PullRequestContent serverId="s" cwd={cwd} prPane={usePrPaneData({ serverId: "s", cwd })} />;
}

/**
 * Each call makes its own query client, so no answer is carried over between tests. The session is
 * created first and given its client afterwards. Retries are off, as a failing answer would
 * otherwise be asked for again, which delays the message and spoils the counts.
 */
function show(cwd: string, answer: () => object, { isActive = true, githubFeaturesEnabled = true } = {}) {
  const checkoutPrStatus = vi.fn<() => Promise<object>>(async () => ({ status, githubFeaturesEnabled, error: null }));
  const pullRequestTimeline = vi.fn<() => Promise<object>>(async () => answer());
  sessionStore.getState().initializeSession("s", null);
  sessionStore
    .getState()
    .updateSessionClient("s", { checkoutPrStatus, pullRequestTimeline } as unknown as DaemonClient);
  const queryClient = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  const places = (
    <QueryClientProvider client={queryClient}>
      <SafeAreaInsetsContext value={noInsets}>
        <ToastProvider>
          <IsPanelActiveContext value={isActive}>
            <Place cwd={cwd} />
            <Place cwd={cwd} />
          </IsPanelActiveContext>
        </ToastProvider>
      </SafeAreaInsetsContext>
    </QueryClientProvider>
  );
  // Read when called and not when the content is shown, so a test can count again after an
  // invalidation.
  const countRequests = () => [checkoutPrStatus.mock.calls.length, pullRequestTimeline.mock.calls.length];
  render(places);
  return { queryClient, countRequests };
}

const problem = "Unable to load pull request activity";

// Each row holds a name, the timeline's answer, the texts that must appear and one that must not.
// The name also serves as the directory, which gives each case a different place to ask about.
test.each([
  ["what was said", () => ({ prNumber: 12, items: [comment], error: null }), ["Why?"], "Retry"],
  ["that nothing was", () => ({ prNumber: 12, items: [], error: null }), ["No activity yet"], "Retry"],
  [
    "the forge's own reason",
    () => ({ prNumber: 12, items: [], error: { kind: "forbidden", message: "Not for you" } }),
    [problem, "Not for you"],
    "No activity yet",
  ],
  [
    "that the host has failed",
    () => {
      throw new Error("Out of memory");
    },
    [problem, "Out of memory", "Retry"],
    "No activity yet",
  ],
])("two places ask once, and show %s", async (name, answer, shown, missing) => {
  const { countRequests } = show(name, answer);
  // Two of each text, one per place; waiting for them also makes sure that the requests are over
  // before they are counted.
  for (const text of shown) expect(await screen.findAllByText(text)).toHaveLength(2);
  expect(screen.queryByText(missing)).toBeNull();
  expect(countRequests()).toEqual([1, 1]);
});

test("a host that cannot tell what was said is asked once, and shows the rest", async () => {
  const { queryClient, countRequests } = show("/old", () => {
    throw tooOld;
  });
  await screen.findAllByText(problem);
  expect(screen.getAllByText("Vouchers")).toHaveLength(2);
  expect(screen.queryByText("Retry")).toBeNull();
  // Marks all queries as outdated. The status is asked for again and goes from 1 to 2, while the
  // timeline stays at 1, because asking such a host again can't help.
  await queryClient.invalidateQueries();
  expect(countRequests()).toEqual([2, 1]);
});

test("a host that may not ask the forge says so", async () => {
  const { countRequests } = show("/signed-out", () => ({}), { githubFeaturesEnabled: false });
  await screen.findAllByText("Set up GitHub on this host to use its features.");
  // The status answer itself says that the forge's features are off, so the timeline request is
  // never made.
  expect(countRequests()).toEqual([1, 0]);
});

test("a hidden panel asks nothing", async () => {
  const { countRequests } = show("/hidden", () => ({}), { isActive: false });
  // With no request under way the content must not look as if it were loading, so the empty state
  // is what appears.
  await waitFor(() => expect(screen.getAllByTestId("pull-request-empty-state")).toHaveLength(2));
  expect(countRequests()).toEqual([0, 0]);
});

test("what leads to the forge has its address, without which a page's keyboard can't follow it", async () => {
  show("/links", () => ({ prNumber: 12, items: [], error: null }));
  const links = await screen.findAllByRole<HTMLAnchorElement>("link");
  // Several links may lead to the same page, and each place draws its own; as sets they come down
  // to one address, and a link without it would add a second entry.
  expect(new Set(links.map(({ href }) => href))).toEqual(new Set([status.url]));
});
