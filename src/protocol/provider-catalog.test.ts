/*
 * Checks the provider catalog against itself and pins what its look-ups return. The first test
 * walks the built-in definitions for default modes that their own lists lack; the second shows
 * which look-ups also reach the development providers.
 */
import { expect, test } from "vitest";
import {
  AGENT_PROVIDER_DEFINITIONS,
  getAgentProviderDefinition,
  getModeVisuals,
  getUnattendedModeId,
  isValidAgentProvider,
} from "./provider-catalog.ts";

test("each provider starts and speaks in modes that it has", () => {
  for (const { defaultModeId, voice, modes } of AGENT_PROVIDER_DEFINITIONS) {
    // `null` and `undefined` stand among the ids because a provider may have no default mode
    // (`opencode`) or no voice settings (`copilot`).
    const ids = [null, undefined, ...modes.map(({ id }) => id)];
    expect(ids).toContain(defaultModeId);
    expect(ids).toContain(voice?.defaultModeId);
  }
});

test("look-ups know the development providers too, unless told otherwise", () => {
  expect(getAgentProviderDefinition("mock").label).toBe("Mock Load Test");
  expect(() => getAgentProviderDefinition("later")).toThrow("Unknown agent provider: later");
  // Validity is judged against the built-in ids unless a set is passed, so the same id fails here
  // and passes on the next line.
  expect(isValidAgentProvider("mock")).toBe(false);
  expect(isValidAgentProvider("mock", new Set(["mock"]))).toBe(true);
  // The arrow keeps `map` from passing its index as the `definitions` argument. `opencode` is
  // known but has no unattended mode, `later` is unknown, and both give `undefined`.
  expect(["claude", "codex", "opencode", "later"].map((id) => getUnattendedModeId(id))).toEqual([
    "bypassPermissions",
    "full-access",
    undefined,
    undefined,
  ]);
  expect(getModeVisuals("omp", "write", AGENT_PROVIDER_DEFINITIONS)).toEqual({
    icon: "ShieldAlert",
    colorTier: "moderate",
  });
});
