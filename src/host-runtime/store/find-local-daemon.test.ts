import { expect, test, vi } from "vitest";
import { findLocalDaemon } from "./find-local-daemon";

test("a page finds the daemon that it came from although that takes its time to answer", async () => {
  vi.useFakeTimers();
  const found: string[] = [];
  const finding = findLocalDaemon(
    {
      getHosts: () => [],
      probeAndUpsertConnection: ({ connection, timeoutMs }) =>
        new Promise<void>((resolve, reject) => {
          setTimeout(() => resolve(void found.push(connection.id)), 10_000);
          setTimeout(reject, timeoutMs, new Error("No answer"));
        }),
      offerFoundConnection: () => expect.unreachable(),
    },
    { listen: "localhost:1", useTls: false },
    () => {},
  );
  await vi.advanceTimersByTimeAsync(10_000);
  await finding;
  expect(found).toEqual(["direct:localhost:1"]);
  vi.useRealTimers();
});
