import { expect, test } from "vitest";
import { SessionInboundMessageSchema, SessionOutboundMessageSchema } from "./session-messages.ts";

const request = (type: string, fields: object) => ({ type, requestId: "r", ...fields });
const answer = (type: string, payload: object) => ({ type, payload: { requestId: "r", ...payload } });

const installing = (fields: object) => request("plugin.source.install.request", { source: "npm:a", ...fields });
const saving = (selection: object) => request("agent.skills.save_selection.request", { selection });

test.each([
  ["an id of one letter", installing({ id: "a" }), true],
  ["an id with hyphens", installing({ id: "a1--b-" }), true],
  ["an id that begins with a digit", installing({ id: "1a" }), false],
  ["an id with a capital", installing({ id: "aB" }), false],
  ["an empty ref", installing({ ref: "" }), false],
  ["a call without input", request("plugin.rpc.invoke.request", { pluginId: "a", method: "m" }), true],
  ["no proposal", request("plugin.source.update.apply.request", { proposals: [] }), false],
  ["no skill chosen", saving({ mode: "custom", skills: [] }), true],
  ["all skills and some", saving({ mode: "all", skills: [] }), false],
  ["a skill request with more to it", request("agent.skills.reconcile.request", { force: true }), false],
])("request with %s: valid %s", (_, message, valid) => {
  expect(SessionInboundMessageSchema.safeParse(message).success).toBe(valid);
});

const previewing = (target: object) =>
  answer("plugin.source.update.preview.response", { plugins: [{ id: "a", outcome: "update", links: [], target }] });
const git = (commit: string) => previewing({ kind: "git", commit });
const npm = (resolved: string) => previewing({ kind: "npm", version: "1", resolved, integrity: "i" });
const logged = (timestamp: string) =>
  answer("plugin.logs.get.response", {
    pluginId: "a",
    entries: [{ sequence: 0, timestamp, stream: "stdout", message: "" }],
  });

test.each([
  ["a short commit", git("a".repeat(39)), false],
  ["a commit", git("a".repeat(40)), true],
  ["a long commit", git("a".repeat(64)), true],
  ["a commit too long", git("a".repeat(65)), false],
  ["a commit in capitals", git("A".repeat(40)), false],
  ["an address", npm("https://localhost/a.tgz"), true],
  ["a relative address", npm("/a.tgz"), false],
  ["a time in UTC", logged("2026-01-01T00:00:00.000Z"), true],
  ["a time elsewhere", logged("2026-01-01T00:00:00+01:00"), false],
  ["a removal", answer("plugin.remove.response", {}), true],
  ["a removal with more to it", answer("plugin.remove.response", { plugin: "a" }), false],
  ["a method's result", answer("plugin.rpc.invoke.response", { output: null }), true],
  ["a method without a result", answer("plugin.rpc.invoke.response", {}), true],
])("answer with %s: valid %s", (_, message, valid) => {
  expect(SessionOutboundMessageSchema.safeParse(message).success).toBe(valid);
});
