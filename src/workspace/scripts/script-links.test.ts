/*
 * Checks which addresses a service is offered under, and in what order, for different connections
 * and proxy addresses. Each case alters one running service and compares "kind url" strings, so a
 * wrong kind, a wrong order or a surplus entry fails it.
 */
import { expect, test } from "vitest";
import { resolveWorkspaceScriptLink } from "./script-links";

/**
 * The local and public proxy addresses are left out, so cases that don't add them test how
 * proxyUrl is sorted into a route.
 */
const service = { type: "service", lifecycle: "running", port: 3000, proxyUrl: null } as const;
const tcp = (endpoint: string) => ({ type: "directTcp", endpoint }) as const;
const relay = { type: "relay", endpoint: "example.org:443" } as const;

test.each([
  ["through a relay", {}, relay, ["direct http://localhost:3000"]],
  ["on this machine", {}, tcp("127.0.0.1:6767"), ["direct http://localhost:3000"]],
  ["elsewhere", {}, tcp("[fd00::1]:6767"), ["direct http://[fd00::1]:3000"]],
  ["a name for this machine", { proxyUrl: "http://a.localhost:1", port: null }, relay, ["ruvak http://a.localhost:1"]],
  [
    "a public address",
    { proxyUrl: "https://a.example.org" },
    relay,
    ["public https://a.example.org", "direct http://localhost:3000"],
  ],
  ["one address twice", { localProxyUrl: "http://localhost:3000" }, null, ["ruvak http://localhost:3000"]],
  ["a stopped one", { lifecycle: "stopped" }, relay, []],
] as const)("the ways to a service: %s", (_, more, activeConnection, links) => {
  const { targets } = resolveWorkspaceScriptLink({ script: { ...service, ...more }, activeConnection });
  expect(targets.map(({ kind, url }) => `${kind} ${url}`)).toEqual(links);
});
