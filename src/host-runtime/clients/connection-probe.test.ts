/*
 * Probes a client over a fake line and checks both outcomes: a connected client is handed over
 * open, while a failed one is closed and its failure described. Time is faked, so the limit of
 * 2500 ms passes only when a test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createTestClient, type FakeLine } from "../../../tests/fakes/daemon-line";
import { connectAndProbe, getConnectionAuthFailureReason } from "./connection-probe";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * The probe starts connecting before it first waits, so the line is there to be answered right
 * after the call. Reconnecting is off, so a single line decides the outcome.
 */
function probe(answer: (line: FakeLine) => void) {
  const { client, line } = createTestClient({ reconnect: { enabled: false } });
  const probed = connectAndProbe(client, 2500);
  answer(line());
  return { client, probed };
}

test("hands over the connected client", async () => {
  const { client, probed } = probe((line) => line.introduce());
  expect(await probed).toEqual({ client, serverId: "host", hostname: null });
  // Passes the time limit after success: the client must stay connected, since it now belongs to
  // the caller.
  await vi.advanceTimersByTimeAsync(2500);
  expect(client.isConnected).toBe(true);
});

test.each<{ name: string; answer: (line: FakeLine) => void; failure: object }>([
  {
    name: "a daemon that says nothing",
    answer: (line) => line.open(),
    failure: { message: "Connection timed out", reason: "Connection timed out", authFailureReason: null },
  },
  {
    name: "a refused password",
    answer(line) {
      line.open();
      line.receive(JSON.stringify({ type: "hello.rejected", reason: "password_required", accepts: ["password"] }));
      line.drop();
    },
    failure: { message: "Password required", authFailureReason: "password_required" },
  },
  {
    name: "a line that fails",
    answer: (line) => line.fail("connect ECONNREFUSED"),
    failure: { message: "connect ECONNREFUSED", lastError: "connect ECONNREFUSED" },
  },
])("$name", async ({ answer, failure }) => {
  const { client, probed } = probe(answer);
  // Caught before the clock moves, or the rejection would come while nobody handles it.
  const caught = probed.catch((error: unknown) => error);
  await vi.advanceTimersByTimeAsync(2500);
  const error = await caught;
  expect(error).toMatchObject({ name: "DaemonConnectionTestError", ...failure });
  expect(getConnectionAuthFailureReason(error)).toBe("authFailureReason" in failure ? failure.authFailureReason : null);
  expect(client.getConnectionState().status).toBe("disposed");
});

// A bare "Transport error" gives way to a telling lastError, but not to one that is just as vague.
// A telling reason wins over both, and blank texts end in the fixed wording.
test.each([
  ["Transport error", "connect ECONNREFUSED", "connect ECONNREFUSED"],
  ["transport closed", "Unable to connect", "transport closed"],
  ["No route", "connect ECONNREFUSED", "No route"],
  [" ", " ", "Unable to connect"],
])("of %j and %j it tells the one that says more", async (reason, lastError, message) => {
  const { client } = createTestClient();
  vi.spyOn(client, "connect").mockRejectedValue(new Error(reason));
  vi.spyOn(client, "lastError", "get").mockReturnValue(lastError);
  await expect(connectAndProbe(client, 2500)).rejects.toHaveProperty("message", message);
});
