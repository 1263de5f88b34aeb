/*
 * Runs a scripted agent on a local daemon and records in `sent` what reaches a small HTTP server.
 * The rounds of work build on one another: a token dropped after one must be missing from a later
 * one, so their order matters. Then come a client that has the agent in view, and a clock moved
 * past a token's lifetime.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { json } from "node:stream/consumers";
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon();
const day = 24 * 60 * 60_000;

interface Message {
  to: string;
  title: string;
  body: string;
  data: object;
}

/** In place of the push service. Some phones have lost the app: it knows of one at once, and of the other later. */
const sent: Message[] = [];
const service = createServer((request, response) => {
  void (async () => {
    const body = (await json(request)) as { ids: string[] } | [Message];
    const dead = { status: "error", message: "Gone", details: { error: "DeviceNotRegistered" } };
    const ok = { status: "ok" };
    if ("ids" in body) {
      // An id starts with its phone's token, so "gone later 3" is reported dead here although its
      // ticket was ok.
      const receipts = body.ids.map((id) => [id, id.startsWith("gone later") ? dead : ok] as const);
      return response.end(JSON.stringify({ data: Object.fromEntries(receipts) }));
    }
    const [{ to }] = body;
    sent.push(body[0]);
    response.end(JSON.stringify({ data: [to === "gone" ? dead : { ...ok, id: `${to} ${sent.length}` }] }));
  })();
});

beforeAll(async () => {
  service.listen(0, "127.0.0.1");
  await once(service, "listening");
  // The sender loads its SDK with the first notification, which comes after this is set.
  vi.stubEnv("EXPO_BASE_URL", `http://127.0.0.1:${(service.address() as AddressInfo).port}`);
});
afterAll(() => void service.close());

test("phones hear that an agent is done, in words that say nothing of its work, while nobody reads it", async () => {
  const client = await local.connect();
  const { id, workspaceId } = await client.createAgent({ provider: "scripted", cwd: local.home });
  const { serverId } = local.daemon.host.identity;
  const shouldNotify = vi.fn<(isWanted: boolean) => void>();
  local.daemon.host.world.agents.news.add((news) => {
    if (news.kind === "event" && news.event.type === "attention_required") shouldNotify(news.event.shouldNotify);
  });
  const work = async () => {
    sent.length = 0;
    await client.sendAgentMessage(id, "The secret is 1234");
    await client.waitForFinish(id);
  };
  // Messages go out side by side and may outlast the agent's turn, hence the waiting and the
  // sorting.
  const expectSent = (...phones: string[]) =>
    vi.waitFor(() => expect(sent.map(({ to }) => to).toSorted()).toEqual(phones));

  for (const token of ["here", "gone", "gone later"]) client.registerPushToken(token);
  await work();
  await expectSent("gone", "gone later", "here");
  expect(sent[0]).toMatchObject({
    title: "Agent finished",
    body: "Finished working.",
    data: { serverId, workspaceId, agentId: id, reason: "finished" },
  });
  expect(JSON.stringify(sent)).not.toContain("1234");
  await work();
  // Its receipt is asked for alongside this round's messages, so "gone later" still gets one and
  // is missing only from the third round.
  await expectSent("gone later", "here");
  await work();
  await expectSent("here");

  const reader = await local.connect();
  const lastActivityAt = new Date().toISOString();
  reader.sendHeartbeat({ deviceType: "web", focusedAgentId: id, appVisible: true, lastActivityAt });
  await reader.ping();
  await work();
  // An empty `sent` could also mean that a message is late, so the event's own flag is checked.
  expect(shouldNotify).toHaveBeenLastCalledWith(false);
  await reader.close();

  // 31 days exceed the 30 that a token lasts, so "here" is forgotten. Only the date is faked:
  // `waitFor` needs timers that run.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 31 * day });
  onTestFinished(() => void vi.useRealTimers());
  client.registerPushToken("new");
  await work();
  await expectSent("new");
});
