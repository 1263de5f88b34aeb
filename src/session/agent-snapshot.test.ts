/*
 * Checks the conversion between the daemon's agent records and the app's snapshots, and the keys
 * of permission requests.
 */
import { expect, test } from "vitest";
import { createAgentSnapshot } from "../../tests/fakes/agent-snapshot.ts";
import { derivePendingPermissionKey, normalizeAgentSnapshot, projectAgentSnapshot } from "./agent-snapshot.ts";

const asked = "2026-01-02T03:04:05.000Z";

// Undefined means that the daemon reports no turns, so a running status counts as one; null is a
// report that there is none.
test.each([
  [
    { status: "running" as const, activeTurn: undefined },
    { phase: "open", turnId: null, startedAt: new Date(asked) },
  ],
  [{ status: "running" as const, activeTurn: null }, { phase: "idle" }],
  [{ activeTurn: { turnId: "t", startedAt: null } }, { phase: "open", turnId: "t", startedAt: null }],
])("a record with %o is in the turn %o", (fields, turn) => {
  const payload = createAgentSnapshot({ lastUserMessageAt: asked, ...fields });
  expect(normalizeAgentSnapshot(payload, "host").turn).toMatchObject(turn);
});

test("there and back again keeps what the daemon said, and a time that is none harms nothing", () => {
  const payload = createAgentSnapshot({ activeTurn: { turnId: "t", startedAt: asked }, archivedAt: asked });
  const agent = normalizeAgentSnapshot(payload, "host");
  expect(normalizeAgentSnapshot(projectAgentSnapshot(agent), "host")).toEqual(agent);

  // An unreadable `updatedAt` must become a valid date, since `toISOString` throws on an invalid
  // one.
  const broken = normalizeAgentSnapshot({ ...payload, updatedAt: "yesterday", archivedAt: "?" }, "host");
  expect(broken.archivedAt).toBeNull();
  expect(() => projectAgentSnapshot(broken)).not.toThrow();
});

test("a name without end is cut, and not within a character", () => {
  // Each emoji takes two code units: 1 + 149 × 2 + 1 for the ellipsis makes exactly 300.
  const titles = ["a".repeat(300), `a${"\u{1f600}".repeat(100_000)}`].map(
    (title) => normalizeAgentSnapshot(createAgentSnapshot({ title }), "host").title,
  );
  expect(titles).toEqual(["a".repeat(300), `a${"\u{1f600}".repeat(149)}…`]);
});

// The request's id comes first, then the id in its metadata. With no name either, kind and content
// form the key.
test.each([
  [{ id: "1", name: "n" }, "a:1"],
  [{ id: "", metadata: { id: "m" } }, "a:m"],
  [{ id: "", name: "", kind: "tool" as const }, "a:tool:{}"],
])("the request %o has the key %s", (fields, key) => {
  expect(derivePendingPermissionKey("a", { provider: "claude", name: "", kind: "tool", ...fields })).toBe(key);
});
