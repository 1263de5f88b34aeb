/*
 * Renders the three hooks together over four hosts: one with the feature, one that answered
 * without it, one that has a session but no answer, and one without a session.
 */
import { act, renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import { useHostFeature, useHostFeatureAvailabilityMap, useHostFeatureMap } from "./host-features";
import { sessionStore } from "./session-store";

const hosts = ["new", "old", "silent", "unknown"];

test("a feature counts only where the host says so, and other news of the hosts draws nothing anew", () => {
  const { initializeSession, updateSessionServerInfo, setIsPlayingAudio } = sessionStore.getState();
  for (const host of ["new", "old", "silent"]) initializeSession(host, null);
  let renders = 0;
  const { result } = renderHook(() => {
    renders += 1;
    return {
      one: useHostFeature(" new ", "plugins"),
      all: useHostFeatureMap(hosts, "plugins"),
      known: useHostFeatureAvailabilityMap(hosts, "plugins"),
    };
  });
  // Both answers arrive within one act, and so account for a single render.
  act(() => {
    updateSessionServerInfo("new", { serverId: "new", features: { plugins: true } });
    updateSessionServerInfo("old", { serverId: "old" });
  });
  expect(result.current.one).toBe(true);
  expect([...result.current.all.values()]).toEqual([true, false, false, false]);
  expect([...result.current.known.values()]).toEqual([true, false, null, null]);

  // This changes the session but none of the answers, so the count stays at the first render plus
  // one.
  act(() => setIsPlayingAudio("new", true));
  expect(renders).toBe(2);
});
