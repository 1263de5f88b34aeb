import { QueryClient } from "@tanstack/query-core";
import { beforeEach, expect, test, vi } from "vitest";
import { createDeferred } from "@/base/deferred";
import { setPanelInstanceAttributes } from "@/panels/panes/panel-instance-attributes";
import { checkoutPrStatusQueryKey, checkoutStatusQueryKey } from "@/replica/server-data/query-keys";
import { sessionStore } from "@/session/session-store";
import { createCheckoutGitActionsStore } from "./checkout-git-actions-store";

const checkout = { serverId: "host", cwd: "/w" };
const queryClient = new QueryClient();
const sent: string[] = [];
/** What the host answers, in turn. */
let answers: Promise<object>[] = [];

const client = new Proxy(
  {},
  {
    get: (_, name: string) => (_cwd: string, change?: object) => {
      sent.push([name, ...(change ? [JSON.stringify(change)] : [])].join(" "));
      return answers.shift() ?? Promise.resolve({ success: true, error: null });
    },
  },
);
const { initializeSession, updateSessionClient, updateSessionServerInfo } = sessionStore.getState();
initializeSession("host", client as never);
const store = createCheckoutGitActionsStore(queryClient);
const actions = store.getState();
const statusOf = (actionId: "pull" | "discard-changes") => actions.getStatus({ ...checkout, actionId });
const refused = (message: string) => Promise.resolve({ success: false, error: { message } });

beforeEach(() => {
  vi.useFakeTimers();
  sent.length = 0;
  answers = [];
});

test("two who ask for the same get one answer, and it shows for a moment that it has worked", async () => {
  const isFetched = createDeferred();
  queryClient.setQueryData(checkoutStatusQueryKey("host", "/w"), {});
  const invalidate = vi.spyOn(queryClient, "invalidateQueries").mockReturnValueOnce(isFetched.promise);
  const both = Promise.all([actions.pull(checkout), actions.pull(checkout)]);
  await vi.advanceTimersByTimeAsync(5000);
  expect([sent, statusOf("pull")]).toEqual([["checkoutPull"], "pending"]);
  isFetched.resolve();
  await both;
  invalidate.mockRestore();
  expect(statusOf("pull")).toBe("success");

  await vi.advanceTimersByTimeAsync(500);
  const answer = createDeferred<object>();
  answers = [answer.promise];
  const again = actions.pull(checkout);
  await vi.advanceTimersByTimeAsync(900);
  expect(statusOf("pull")).toBe("pending");
  answer.resolve({ error: { message: "no" } });
  await expect(again).rejects.toThrow("no");
  expect(statusOf("pull")).toBe("idle");
});

test("files of another choice are discarded too, after the first ones", async () => {
  const first = createDeferred<object>();
  answers = [first.promise, Promise.resolve({ success: false, error: null })];
  const one = actions.discardChanges({ ...checkout, paths: ["a", "b"] });
  const same = actions.discardChanges({ ...checkout, paths: ["b", "a"] });
  const other = actions.discardChanges({ ...checkout, paths: ["c"] });
  const failure = other.catch((error: Error) => error.message);
  await vi.advanceTimersByTimeAsync(0);
  expect(sent).toHaveLength(1);
  first.resolve({ success: true, error: null });
  await Promise.all([one, same]);
  expect(statusOf("discard-changes")).toBe("pending");
  expect(await failure).toBe("Failed to discard changes");
  expect(sent).toEqual(['checkoutDiscardChanges {"paths":["a","b"]}', 'checkoutDiscardChanges {"paths":["c"]}']);
  expect(statusOf("discard-changes")).toBe("idle");
});

test("nothing is pushed over what could not be pulled", async () => {
  answers = [refused("There are conflicts.")];
  await expect(actions.pullAndPush(checkout)).rejects.toThrow("There are conflicts.");
  expect(sent).toEqual(["checkoutPull"]);
});

test("a commit has what was typed a moment before", async () => {
  const saved = createDeferred();
  const file = { serverId: "host", workspaceId: "w", tabId: "t" };
  setPanelInstanceAttributes(file, { modified: true, save: () => saved.promise });
  const committed = actions.commit(checkout);
  await vi.advanceTimersByTimeAsync(0);
  expect(sent).toEqual([]);
  saved.resolve();
  await committed;
  expect(sent).toEqual(['checkoutCommit {"addAll":true}']);
  setPanelInstanceAttributes(file, { modified: false });
});

test("after a refused merge the forge is asked again, as far as the host can do that", async () => {
  const key = checkoutPrStatusQueryKey("host", "/w");
  for (const checkoutRefresh of [true, false]) {
    updateSessionServerInfo("host", { features: { checkoutRefresh } } as never);
    queryClient.setQueryData(key, { status: { state: "open" } });
    answers = [refused("It is merged already.")];
    await expect(actions.mergePr({ ...checkout, method: "squash" })).rejects.toThrow("It is merged already.");
    await vi.advanceTimersByTimeAsync(0);
    expect(queryClient.getQueryState(key)!.isInvalidated).toBe(true);
  }
  const merge = 'checkoutPrMerge {"method":"squash"}';
  expect(sent).toEqual([merge, "checkoutRefresh", merge]);
});

test.each([
  [["checkoutForgeSetAutoMerge", "checkoutGithubSetAutoMerge"], "checkoutForgeSetAutoMerge"],
  [["checkoutGithubSetAutoMerge"], "checkoutGithubSetAutoMerge"],
])("a host that knows %j is asked for %s", async (features, request) => {
  updateSessionServerInfo("host", { features: Object.fromEntries(features.map((name) => [name, true])) } as never);
  await actions.enablePrAutoMerge({ ...checkout, method: "squash" });
  await actions.disablePrAutoMerge(checkout);
  expect(sent).toEqual([`${request} {"enabled":true,"method":"squash"}`, `${request} {"enabled":false}`]);
});

test("an older host cannot merge by itself, and one that is away can do nothing", async () => {
  updateSessionServerInfo("host", { features: {} } as never);
  await expect(actions.disablePrAutoMerge(checkout)).rejects.toThrow("Update the host to use auto-merge actions.");
  updateSessionClient("host", null);
  await expect(actions.push(checkout)).rejects.toThrow("The host is not connected");
});
