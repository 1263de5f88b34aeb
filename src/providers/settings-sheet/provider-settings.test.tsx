/*
 * Runs the settings hook and the diagnostic hook against a fake host whose whole state is one
 * object that the tests change. The fake client reads that object at each call, so a test can swap
 * a function or the models midway and the next request sees it. The first test covers changes that
 * overlap and changes that fail, the second a report that arrives too late.
 */
import { QueryClient } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import type { ReactNode } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { createDeferred } from "@/base/deferred";
import type { DaemonClient } from "@/client/daemon-client";
import { MutableDaemonConfigSchema, type MutableDaemonConfigPatch } from "@/protocol/daemon-config";
import { FakeApp } from "../../../tests/fakes/app";
import { useProviderDiagnostic } from "./use-provider-diagnostic";
import { useProviderSettings } from "./use-provider-settings";

/**
 * Hoisted because the mock factories below are moved above the imports and use it. The entry lists
 * "one", which is also among the custom models, and has no fetch time, so a removed model counts
 * as listed still after the refresh too.
 */
const host = vi.hoisted(() => ({
  models: [] as { id: string; label: string }[],
  /** As it was when the host looked at it last. */
  entry: {
    provider: "pi",
    status: "ready",
    models: ["own", "one"].map((id) => ({ provider: "pi", id, label: id })),
  },
  // Runs before a patch is stored; a test lets it throw to have the host refuse the change.
  beforePatch: async () => {},
  diagnose: async () => "",
}));
/**
 * Parsed anew at each call, so an answer always holds the models of that moment.
 */
const readConfig = () =>
  MutableDaemonConfigSchema.parse({
    mcp: { injectIntoAgents: true },
    providers: { pi: { additionalModels: host.models } },
  });
vi.mock("@/session/host-features", () => ({ useHostFeature: () => true, useHostLacksFeature: () => false }));
vi.mock("@/host-runtime/use-host-runtime", async () => {
  const client = {
    isConnected: true,
    getProvidersSnapshot: async () => ({ requestId: "r", entries: [host.entry], generatedAt: "2026-01-01T00:00:00Z" }),
    refreshProvidersSnapshot: async () => ({ acknowledged: true }),
    getDaemonConfig: async () => ({ config: readConfig() }),
    async patchDaemonConfig({ providers }: MutableDaemonConfigPatch) {
      // Awaited before the models are written, so a patch that fails leaves them as they were.
      await host.beforePatch();
      // The patch replaces the whole list. One built from an outdated config would bring back what
      // an earlier patch had removed, which is what the first test would notice.
      host.models = providers?.["pi"]?.additionalModels ?? [];
      return { config: readConfig() };
    },
    getProviderDiagnostic: async () => ({ diagnostic: await host.diagnose() }),
  };
  const { sessionStore } = await import("@/session/session-store");
  // The session gets the same client that the mocked hook returns, so both ways to it lead to one
  // host.
  sessionStore.getState().initializeSession("s", client as unknown as DaemonClient);
  return { useHostRuntimeClient: () => client, useHostRuntimeIsConnected: () => true };
});

const toast = { show: vi.fn<() => void>(), copied: vi.fn<() => void>(), error: vi.fn<(text: string) => void>() };
let wrapper: (props: { children: ReactNode }) => ReactNode;
// A new query client for each test keeps cached answers from passing between them. The report
// function is not reset here; the test that needs it sets it.
beforeEach(() => {
  host.models = ["one", "two", "three"].map((id) => ({ id, label: id }));
  host.beforePatch = async () => {};
  const queryClient = new QueryClient();
  wrapper = ({ children }) => (
    <FakeApp queryClient={queryClient} toast={toast}>
      {children}
    </FakeApp>
  );
});

test("changes of the models run in turn, and one that fails says why", async () => {
  const { result } = renderHook(() => useProviderSettings("s", "pi", true), { wrapper });
  await waitFor(() => expect(result.current.custom).toHaveLength(3));
  // Both functions come from one render, so the four calls below start with the same view of the
  // config.
  const { removeModel, addModel } = result.current;
  // Step by step: one, two, three becomes two, three, then three, then three, four; adding "three"
  // again changes nothing.
  await act(() => Promise.all([removeModel("one"), removeModel("two"), addModel("four"), addModel("three")]));
  expect(result.current.custom.map(({ id }) => id)).toEqual(["three", "four"]);
  // The host lists a removed one still, which must not come back among the provider's own.
  expect(result.current.discovered.map(({ id }) => id)).toEqual(["own"]);

  host.beforePatch = async () => {
    throw new Error("The disk is full");
  };
  // Does not reject: removal catches the failure and shows it as a toast, whereas adding hands it
  // to the caller.
  await act(() => result.current.removeModel("three"));
  expect(toast.error).toHaveBeenCalledWith("Couldn't remove the model: The disk is full");
  await expect(result.current.addModel("five")).rejects.toThrow("The disk is full");
  // Both refused changes left the two models in place, and the failed removal still cleared its
  // busy mark.
  expect([result.current.custom.length, result.current.removingId]).toEqual([2, null]);
});

test("a report that comes after the sheet has closed is not there at the next opening", async () => {
  // Lets the test decide when the first report arrives, here after the closing.
  const late = createDeferred<string>();
  host.diagnose = () => late.promise;
  const { result, rerender } = renderHook((isOpen: boolean) => useProviderDiagnostic("s", "pi", isOpen), {
    wrapper,
    initialProps: true,
  });
  expect(result.current).toMatchObject({ text: "", isRunning: true });
  rerender(false);
  await act(async () => late.resolve("All is well"));
  host.diagnose = () => Promise.reject(new Error("No answer"));
  rerender(true);
  // Checked right after the reopening: the late "All is well" would show here if the two openings
  // shared a cache entry.
  expect(result.current).toMatchObject({ text: "", isRunning: true });
  // A failure takes the place of the report text.
  await waitFor(() => expect(result.current).toMatchObject({ text: "No answer", isRunning: false }));
});
