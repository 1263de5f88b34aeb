import { expect, test } from "vitest";
import type { AgentPermissionRequest } from "../../protocol/agent-permissions.ts";
import { buildAgentAttentionNotificationPayload, resolveAgentAttentionNotification } from "./agent-attention.ts";

const place = { serverId: "s", workspaceId: "w", agentId: "a" };

function finished(assistantMessage: string | null): string {
  const attention = { reason: "finished" as const, assistantMessage, permissionRequest: null };
  return buildAgentAttentionNotificationPayload({ ...place, ...attention }).body;
}

test.each([
  ["**Done**, see [the *notes*](https://host/a_(b\\)c) now", "Done, see [the notes](https://host/a_(b\\)c) now"],
  ["![chart](a.png)See [it](b.html)", "chartSee it"],
  ["# Title\r\n\r\n> - one\n2. `two`\n* * *\n~~three~~ <four>", "Title one two three four"],
  ["```ts\nconst a = 1;\n```", "const a = 1;"],
  ["snake_case_name", "snakecasename"],
  ["```\n \n~~~", "Finished working."],
  [null, "Finished working."],
  ["a".repeat(220), "a".repeat(220)],
  ["a".repeat(300), `${"a".repeat(217)}...`],
  // However many brackets are left open.
  ["[".repeat(200_000), `${"[".repeat(217)}...`],
  // Nor by however many line ends, as progress bars write them.
  ["\r".repeat(200_000), "Finished working."],
  // No half of a pair is left at the cut.
  [`${"a".repeat(216)}😀${"a".repeat(9)}`, `${"a".repeat(216)}...`],
])("of the text %j the notification says %j", (text, body) => expect(finished(text)).toBe(body));

test.each<[Partial<AgentPermissionRequest>, string]>([
  [{ title: " Run it ", description: "Run it", input: { a: 1 } }, "Run it"],
  [{ title: "Run it", description: "npm test" }, "Run it - npm test"],
  [{ input: { command: "ls" }, metadata: { b: 1 } }, '{"command":"ls"}'],
  [{ metadata: { b: 1 } }, '{"b":1}'],
  [{ name: " Bash " }, "Bash"],
  [{ name: " " }, "plan"],
])("a request with %j is described as %j", (request, body) => {
  const permissionRequest = { id: "r", provider: "claude", name: "", kind: "plan" as const, ...request };
  const attention = { reason: "permission" as const, assistantMessage: "Hello", permissionRequest };
  expect(buildAgentAttentionNotificationPayload({ ...place, ...attention })).toMatchObject({
    title: "Agent needs permission",
    body,
  });
});

test("without a workspace there is nowhere to go, even when the app knows one that the host does not name", () => {
  const attention = { ...place, reason: "finished" as const, assistantMessage: "Hi", permissionRequest: null };
  const notification = { title: "T", body: "B", data: { serverId: "s", agentId: "a", reason: "finished" as const } };
  expect(resolveAgentAttentionNotification({ ...attention, notification })).toBeNull();
  expect(resolveAgentAttentionNotification({ ...attention, workspaceId: undefined })).toBeNull();
  expect(resolveAgentAttentionNotification(attention)).toMatchObject({ title: "Agent finished", body: "Hi" });
});
