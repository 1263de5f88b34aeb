/*
 * Checks how a daemon's server info is parsed, which flaws are mended and which reject the whole
 * payload, and how a feature is then looked up.
 */
import { expect, test } from "vitest";
import { hostSupportsFeature, parseServerInfoStatusPayload } from "./server-info.ts";

const info = { status: "server_info", serverId: "s" };
/**
 * Both keys are expected even when the daemon sent neither, since absent and blank texts turn into
 * null.
 */
const nameless = { hostname: null, version: null };
const voice = { enabled: true, reason: "" };

// Broken capabilities cost only themselves, but a broken feature or permission costs the whole
// info.
test.each([
  ["trimmed texts", { serverId: " s ", hostname: " h ", version: 4 }, { ...info, hostname: "h", version: null }],
  ["blank texts", { hostname: "  " }, { ...info, ...nameless }],
  [
    "unlisted keys, but no unlisted features",
    { x: 1, features: { later: 1, plugins: true } },
    { ...info, ...nameless, x: 1, features: { plugins: true } },
  ],
  [
    "capabilities",
    { capabilities: { voice: { dictation: voice, voice }, x: 1 } },
    { ...info, ...nameless, capabilities: { voice: { dictation: voice, voice }, x: 1 } },
  ],
  ["broken capabilities", { capabilities: { voice: { voice } } }, { ...info, ...nameless }],
  ["a blank id", { serverId: " " }, undefined],
  ["an id that every object has as a key", { serverId: " __proto__ " }, undefined],
  ["a feature that is no boolean", { features: { plugins: null } }, undefined],
  ["an unknown permission", { permissions: ["everything"] }, undefined],
  ["another status", { status: "agent_created" }, undefined],
])("server info with %s", (_, fields, expected) => {
  // The row's fields are spread last, so they can replace the valid status and serverId.
  expect(parseServerInfoStatusPayload({ ...info, ...fields })).toEqual(expected);
});

test("only a feature that is exactly true counts", () => {
  expect(hostSupportsFeature({ features: { plugins: true } }, "plugins")).toBe(true);
  expect(hostSupportsFeature({ features: { plugins: false } }, "plugins")).toBe(false);
  expect(hostSupportsFeature({}, "plugins")).toBe(false);
  // No server info at all gives the same answer as a feature that is absent.
  expect(hostSupportsFeature(undefined, "plugins")).toBe(false);
});
