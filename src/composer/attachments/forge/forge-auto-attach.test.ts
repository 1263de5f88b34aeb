import { QueryClient } from "@tanstack/react-query";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createDeferred, type Deferred } from "@/base/deferred";
import type { DaemonClient } from "@/client/daemon-client";
import type { ForgeSearchItem } from "@/protocol/pull-request-messages";
import type { UserComposerAttachment } from "@/session/composer-attachment";
import { sessionStore } from "@/session/session-store";
import { getForgeItemKey, isForgeAttachment } from "@/session/forge-attachment";
import { ForgeAutoAttach, type ForgeAutoAttachInput } from "./forge-auto-attach";

const pull = (number: number) => `https://github.com/ada/split/pull/${number}`;

function find(number: number): ForgeSearchItem {
  return {
    kind: "change_request",
    number,
    title: `${number}`,
    url: pull(number),
    state: "open",
    body: null,
    labels: [],
  };
}

/** A composer whose person types, and a host that answers when it is told to. */
function setUp() {
  const answers = new Map<string, Deferred<unknown>>();
  const client = {
    searchForge: vi.fn<(search: { query: string }) => Promise<unknown>>(async ({ query }) => {
      const answer = createDeferred<unknown>();
      answers.set(query, answer);
      return answer.promise;
    }),
    searchGitHub: vi.fn<() => Promise<never>>(),
  };
  sessionStore.getState().initializeSession("s", null);
  sessionStore.getState().updateSessionClient("s", client as unknown as DaemonClient);
  const autoAttach = new ForgeAutoAttach(new QueryClient());
  const added = vi.fn<(item: ForgeSearchItem) => void>();
  let attachments: readonly UserComposerAttachment[] = [];
  let input: ForgeAutoAttachInput = {
    serverId: "s",
    cwd: "/split",
    supportsForgeSearch: true,
    text: "",
    remoteUrl: "git@github.com:ada/split.git",
    attachments,
    isConnected: true,
    onChangeRequestAdded: added,
    setAttachments(change) {
      attachments = change(attachments);
      queueMicrotask(() => update({ attachments }));
    },
  };
  const update = (change: Partial<ForgeAutoAttachInput>) => autoAttach.update((input = { ...input, ...change }));
  update({});
  return {
    client,
    added,
    update,
    attached: () => attachments.filter(isForgeAttachment).map(({ item }) => item.number),
    isResolving: () => autoAttach.isResolving.getState(),
    answer: async (number: number, items: unknown[] = [find(number)]) => {
      answers.get(`${number}`)!.resolve({ items, authState: "authenticated", error: null });
      await vi.advanceTimersByTimeAsync(0);
    },
    takeOut: (number: number, isHere: boolean) => {
      const removed = attachments.find((it) => isForgeAttachment(it) && it.item.number === number)!;
      if (isHere) autoAttach.markForgeAttachmentRemoved(removed);
      update({ attachments: (attachments = attachments.filter((it) => it !== removed)) });
    },
  };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("what the text names is attached once, in its order, whichever answer comes first", async () => {
  const { client, added, update, attached, isResolving, answer } = setUp();
  for (let length = 1; length <= pull(12).length; length++) {
    update({ text: pull(12).slice(0, length) });
    await vi.advanceTimersByTimeAsync(50);
  }
  expect(client.searchForge).not.toHaveBeenCalled();
  update({ text: `${pull(12)} ${pull(3)}, and ${pull(4)}` });
  expect(isResolving()).toBe(true);
  await vi.advanceTimersByTimeAsync(300);
  expect(client.searchForge.mock.calls.map(([{ query }]) => query)).toEqual(["12", "3", "4"]);
  await answer(4);
  await answer(3, [{ strange: true }]);
  expect(attached()).toEqual([]);
  await answer(12);
  expect([attached(), isResolving()]).toEqual([[12, 4], false]);
  expect(added.mock.calls.map(([item]) => getForgeItemKey(item))).toEqual(["change_request:12", "change_request:4"]);
});

test.each([
  ["here", true],
  ["in another tab", false],
])("what a person has taken out %s does not come back", async (_, isHere) => {
  const { update, attached, answer, takeOut } = setUp();
  update({ text: pull(1) });
  await vi.advanceTimersByTimeAsync(300);
  await answer(1);
  takeOut(1, isHere);
  update({ text: "" });
  update({ text: pull(1) });
  await vi.advanceTimersByTimeAsync(1000);
  expect(attached()).toEqual([]);
});

test.each<[string, Partial<ForgeAutoAttachInput>]>([
  ["the address is gone", { text: "" }],
  ["the composer is in another workspace", { cwd: "/other" }],
  ["the host is away", { isConnected: false }],
])("an answer that comes when %s attaches nothing, and nobody waits for it", async (_, change) => {
  const { update, attached, isResolving, answer } = setUp();
  update({ text: pull(1) });
  await vi.advanceTimersByTimeAsync(300);
  update(change);
  expect(isResolving()).toBe(false);
  await answer(1);
  expect(attached()).toEqual([]);
});
