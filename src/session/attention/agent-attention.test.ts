/*
 * Checks the words of a notification and where a click on it leads. Most cases go through the
 * builder, which picks a text by reason and shortens it to a plain preview. The last test goes
 * through the resolver, which prefers the host's wording and gives null when no workspace is
 * named.
 */
import { expect, test } from "vitest";
import type { AgentPermissionRequest } from "../../protocol/agent-permissions.ts";
import { buildAgentAttentionNotificationPayload, resolveAgentAttentionNotification } from "./agent-attention.ts";

const place = { serverId: "s", workspaceId: "w", agentId: "a" };

/**
 * Only the body matters here. With the reason "finished" it comes from the assistant's message, or
 * from the fixed words when no text remains of that.
 */
function finished(assistantMessage: string | null): string {
  const attention = { reason: "finished" as const, assistantMessage, permissionRequest: null };
  return buildAgentAttentionNotificationPayload({ ...place, ...attention }).body;
}

// The limit is 220 UTF-16 units: a longer text keeps 217 and gets three dots. The emoji takes
// units 217 and 218, so a cut after 217 would leave half of it; the text is cut after 216 instead.
// The very long inputs would show a pattern whose time grows much faster than its text.
test.each([
  [
    "links and emphasis",
    "**Done**, see [the *notes*](https://host/a_(b\\)c) now",
    "Done, see [the notes](https://host/a_(b\\)c) now",
  ],
  ["a picture", "![chart](a.png)See [it](b.html)", "chartSee it"],
  ["blocks", "# Title\r\n\r\n> - one\n2. `two`\n* * *\n~~three~~ <four>", "Title one two three four"],
  ["code", "```ts\nconst a = 1;\n```", "const a = 1;"],
  ["a name in snake case", "snake_case_name", "snakecasename"],
  ["blank code", "```\n \n~~~", "Finished working."],
  ["nothing", null, "Finished working."],
  ["as much as fits", "a".repeat(220), "a".repeat(220)],
  ["more than fits", "a".repeat(300), `${"a".repeat(217)}...`],
  ["very many open brackets", "[".repeat(200_000), `${"[".repeat(217)}...`],
  ["very many line ends, as progress bars write them", "\r".repeat(200_000), "Finished working."],
  ["a pair that the cut would halve", `${"a".repeat(216)}😀${"a".repeat(9)}`, `${"a".repeat(216)}...`],
])("the notification tells in plain words of %s", (_name, text, body) => expect(finished(text)).toBe(body));

test.each<[Partial<AgentPermissionRequest>, string]>([
  [{ title: " Run it ", description: "Run it", input: { a: 1 } }, "Run it"],
  [{ title: "Run it", description: "npm test" }, "Run it - npm test"],
  [{ input: { command: "ls" }, metadata: { b: 1 } }, '{"command":"ls"}'],
  [{ metadata: { b: 1 } }, '{"b":1}'],
  [{ name: " Bash " }, "Bash"],
  [{ name: " " }, "plan"],
])("a request with %j is described as %j", (request, body) => {
  // The request is spread last, so a case can replace the empty name. A case that gives only a
  // blank name falls through to the kind, "plan".
  const permissionRequest = { id: "r", provider: "claude", name: "", kind: "plan" as const, ...request };
  const attention = { reason: "permission" as const, assistantMessage: "Hello", permissionRequest };
  expect(buildAgentAttentionNotificationPayload({ ...place, ...attention })).toMatchObject({
    title: "Agent needs permission",
    body,
  });
});

test("without a workspace there is nowhere to go, even when the app knows one that the host does not name", () => {
  const attention = { ...place, reason: "finished" as const, assistantMessage: "Hi", permissionRequest: null };
  // The host's `data` lacks a workspace while `attention` carries "w". The result must still be
  // null, as the two are not mixed.
  const notification = { title: "T", body: "B", data: { serverId: "s", agentId: "a", reason: "finished" as const } };
  expect(resolveAgentAttentionNotification({ ...attention, notification })).toBeNull();
  expect(resolveAgentAttentionNotification({ ...attention, workspaceId: undefined })).toBeNull();
  expect(resolveAgentAttentionNotification(attention)).toMatchObject({ title: "Agent finished", body: "Hi" });
});
