/*
 * Tests the two pieces of pairing that work without a screen: the tracker that notices when a link
 * names another daemon, and the scanner that turns a stream of camera reports into single imports.
 * Both keep state from call to call, so the order of the steps in each test matters.
 */
import { afterEach, expect, test, vi } from "vitest";
import { createDeferred, type Deferred } from "@/base/deferred";
import type { ConnectionLinkImportResult } from "@/host-runtime/store/host-additions";
import { LinkScanner } from "./pair-scan/link-scanner";
import { PairingTargetTracker } from "./pairing-target-tracker";

// Runs after a failed test too, so a faked clock never reaches the next one.
afterEach(() => vi.useRealTimers());

const linkTo = (serverId: string, key = "k", relay = "a:1") => `relay://${relay}?serverId=${serverId}&key=${key}`;

test.each([
  ["no target", new PairingTargetTracker(), [false, false]],
  ["the direct form", new PairingTargetTracker("", true), [false, true]],
])("a form that is aimed at %s tells when a link names another daemon", (_from, tracker, firstChanges) => {
  // Half a link changes nothing. The first whole one is no change for a form without a target, but
  // is one for the direct form, which counts as a target of its own.
  const texts = ["relay://a:1?server", linkTo("desk")];
  expect(texts.map((text) => tracker.changeUrl(text))).toEqual(firstChanges);
  // In turn: another relay with the same daemon, text that doesn't parse, another key, another
  // server id, and nothing. Only the key and the id make a new target.
  const more = [` ${linkTo("desk", "k", "b:2")} `, "#offer=%", linkTo("desk", "other"), linkTo("attic", "other"), ""];
  expect(more.map((text) => tracker.changeUrl(text))).toEqual([false, false, true, true, false]);
});

test("a camera that reports a code again and again starts one import", async () => {
  // Only the date is faked, since that is what the scanner reads; promises and timers go on as
  // usual.
  vi.useFakeTimers({ toFake: ["Date"] });
  const answers: Deferred<ConnectionLinkImportResult>[] = [];
  const connected: string[] = [];
  const scanner = new LinkScanner({
    importLink() {
      const answer = createDeferred<ConnectionLinkImportResult>();
      answers.push(answer);
      return answer.promise;
    },
    onConnected: (serverId) => connected.push(serverId),
  });
  // The first report marks the scan as pairing before it waits, so the other 99 of the same burst
  // return at once.
  const see = (data: unknown) => Promise.all(Array.from({ length: 100 }, () => scanner.report(data)));
  const seeUntil = async (data: string, settle: (answer: Deferred<ConnectionLinkImportResult>) => void) => {
    const seen = see(data);
    // An import starts synchronously within the report, so its answer is already last in the list
    // here.
    const answer = answers.at(-1);
    if (answer) settle(answer);
    await seen;
    return answers.length;
  };

  await see("https://example.com/");
  await see(undefined);
  expect(answers).toHaveLength(0);
  // A failed import doesn't mark the link as done, which is why the same code may start the second
  // import below.
  expect(await seeUntil(` ${linkTo("desk")} `, ({ reject }) => reject(new Error("Nobody answers")))).toBe(1);
  expect(scanner.getScan()).toEqual({ isPairing: false, error: "Nobody answers", pendingLink: null });
  // What was declined is not asked again as long as the camera sees it.
  expect(await seeUntil(linkTo("desk"), ({ resolve }) => resolve({ status: "declined" }))).toBe(2);
  expect(await seeUntil(linkTo("desk"), () => {})).toBe(2);
  expect(await seeUntil(linkTo("attic"), ({ resolve }) => resolve({ status: "password_required" }))).toBe(3);
  expect(scanner.getScan()).toEqual({ isPairing: false, error: null, pendingLink: linkTo("attic") });
  // While a link waits for its password, other codes are ignored as well.
  expect(await seeUntil(linkTo("desk"), () => {})).toBe(3);
  // Nor does the form come back that was put away, before the camera has looked elsewhere.
  scanner.resume();
  // Each look comes 1000 ms after the last, under the limit of 1500, and renews the time. So even
  // five seconds in view start nothing.
  for (let seconds = 0; seconds < 5; seconds += 1) {
    expect(await seeUntil(linkTo("attic"), () => {})).toBe(3);
    vi.advanceTimersByTime(1000);
  }
  // With the loop's last step this makes 2000 ms unseen, past the limit, and the code counts
  // again.
  vi.advanceTimersByTime(1000);
  expect(await seeUntil(linkTo("attic"), ({ reject }) => reject(new Error("Nobody answers")))).toBe(4);
  const result = { status: "connected", serverId: "desk" } as const;
  expect(await seeUntil(linkTo("desk"), ({ resolve }) => resolve(result))).toBe(5);
  expect(await seeUntil(linkTo("desk"), () => {})).toBe(5);
  expect(connected).toEqual(["desk"]);
});
