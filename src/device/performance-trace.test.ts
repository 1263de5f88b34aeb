/*
 * Loads the trace module anew for each pair of build flag and native module, as both are read
 * during import.
 */
import { afterEach, expect, test, vi } from "vitest";

const sections: string[] = [];
const traceModule = { beginSection: (name: string) => sections.push(name), endSection: () => sections.push("end") };

afterEach(() => vi.resetModules());

async function traceWith(profileBuild: unknown, nativeModule: unknown) {
  // `doMock` is not hoisted, so it can use the arguments and applies to the import below.
  vi.doMock("expo-constants", () => ({ default: { expoConfig: { extra: { profileBuild } } } }));
  vi.doMock("./native-module", () => ({ requireOptionalNativeModule: () => nativeModule }));
  // Emptied in place, since the fake module writes to this very array.
  sections.length = 0;
  const { traceInstant } = await import("./performance-trace");
  traceInstant("ruvak.workspace.mount", { serverId: "s1", workspaceId: "w1" });
  traceInstant("ruvak.start");
  return sections;
}

test("a moment is marked only in a profiling build that can trace", async () => {
  const marks = ["ruvak.workspace.mount|serverId=s1;workspaceId=w1", "end", "ruvak.start", "end"];
  expect(await traceWith(true, traceModule)).toEqual(marks);
  vi.resetModules();
  // The text "true" does not count as the flag.
  expect(await traceWith("true", traceModule)).toEqual([]);
  vi.resetModules();
  expect(await traceWith(true, null)).toEqual([]);
});
