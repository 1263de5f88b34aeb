/*
 * Plays the daemon on a fake line: it names snapshots, and the tests decide when the fetches that
 * follow are answered. They check how many fetches go out, what listeners get, and what is logged.
 */
import { expect, test, vi } from "vitest";
import { createConnectedClient } from "../../tests/fakes/daemon-line.ts";

/**
 * An immediate runs after the promise callbacks that are already due, so the client has dealt with
 * the answer by then.
 */
const settled = () => new Promise(setImmediate);
const fetchType = "get_providers_snapshot_request";

async function createObservingClient() {
  const made = createConnectedClient();
  const { client, line } = made;
  line.answer("session.events.set_subscription.response", { subscriptionId: "s" });
  const subscription = client.observeEvents(["providers_snapshot_update"]);
  await subscription.ready;
  // From here on requests stay open until `answer` is called, which lets references arrive during
  // a fetch.
  line.onRequest = () => {};
  const heard = vi.fn<(hash: string | undefined) => void>();
  client.on("providers_snapshot_update", ({ payload }) => heard(`${payload.cwd} ${payload.snapshotHash}`));
  const refer = (snapshotHash: string, cwd = "/w", subscriptionId = "s") => {
    const payload = { subscriptionId, cwd, snapshotHash, entries: [], generatedAt: "now" };
    line.say({ type: "providers_snapshot_update", payload });
  };
  const answer = async (snapshotHash: string, index = -1) => {
    // By default the newest fetch is answered, with its own request id and folder.
    const { requestId, cwd } = line.sent(fetchType).at(index)!;
    const payload = { requestId, cwd, snapshotHash, entries: [], generatedAt: "now" };
    line.say({ type: "get_providers_snapshot_response", payload });
    await settled();
  };
  return { ...made, subscription, heard, refer, answer };
}

test("a burst of references costs one fetch, and another only when the newest names another snapshot", async () => {
  const { line, heard, refer, answer } = await createObservingClient();
  for (const hash of ["1", "2", "3"]) refer(hash);
  refer("9", "/other");
  // No such subscription exists, so this one must not cause a fetch.
  refer("9", "/w", "nobody's");
  expect(line.sent(fetchType).map(({ cwd }) => cwd)).toEqual(["/w", "/other"]);
  // Asked for "1", with "3" the newest by now: "2" matches neither, so it is not delivered and a
  // second fetch for "/w" goes out.
  await answer("2", 0);
  refer("4");
  // This fetch was made for "3", but its answer is what the newest reference names, so it is
  // delivered without another.
  await answer("4");
  await answer("10", 1); // It has moved on since, and no newer reference has come.
  expect(heard.mock.calls).toEqual([["/w 4"], ["/other 10"]]);
  expect(line.sent(fetchType).length).toBe(3);
  // The delivery ended the work for this folder, so a new reference starts afresh.
  refer("5");
  expect(line.sent(fetchType).length).toBe(4);
});

test("what nobody waits for any more is neither delivered nor reported", async () => {
  const { line, logger, subscription, heard, refer, answer } = await createObservingClient();
  refer("1");
  // The release counts at once, without the daemon's answer.
  subscription.release().catch(() => {}); // Nobody answers it.
  await answer("1", 0);
  expect(heard).not.toHaveBeenCalled();

  const other = await createObservingClient();
  other.refer("1");
  // The lost connection makes the fetch fail, which is no error worth logging.
  other.line.drop();
  await settled();
  expect([logger.error, other.logger.error].map(({ mock }) => mock.calls)).toEqual([[], []]);
  expect(line.closedWith).toBeUndefined();
});

test("a fetch that fails is reported, and the next reference tries again", async () => {
  const { line, logger, refer } = await createObservingClient();
  line.answer("rpc_error", { error: "Busy" });
  refer("1");
  await settled();
  expect(logger.error.mock.calls).toMatchObject([[{}, "Failed to resolve provider snapshot"]]);
  // The same hash again: a failure must leave nothing behind that would swallow it.
  refer("1");
  expect(line.sent(fetchType).length).toBe(2);
});
