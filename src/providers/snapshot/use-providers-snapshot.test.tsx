/*
 * Checks with a fake host that counts its requests how two screens use one snapshot query. One
 * screen is always shown, the other sits in a panel that starts inactive. Each notes the label it
 * sees at every draw, so the notes tell both how often it was drawn and with what.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, render, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import type { ProvidersSnapshotPayload } from "@/protocol/provider-messages";
import { compactProviderSnapshot } from "@/protocol/provider-snapshot";
import { providersSnapshotQueryRoot } from "@/replica/server-data/query-keys";
import { RetainedPanelActivity } from "@/ui/retained-panel";
import { useProvidersSnapshot } from "./use-providers-snapshot";

/**
 * The name stands for the content of the snapshot: changing it is how the test gives the host
 * something new.
 */
const host = vi.hoisted(() => ({ name: "Pi", asked: 0 }));
vi.mock("@/session/host-features", () => ({ useHostFeature: () => true, useHostLacksFeature: () => false }));
vi.mock("@/host-runtime/use-host-runtime", async () => {
  const client = {
    async getProvidersSnapshot(): Promise<ProvidersSnapshotPayload> {
      host.asked += 1;
      const entries = [{ provider: "pi", status: "ready" as const, enabled: true, label: host.name }];
      const compactSnapshot = compactProviderSnapshot(entries);
      // The plain entries are empty and the content is in the compact snapshot, so a label can
      // appear only if it is unpacked on the way. The hash follows the name and stays the same
      // while nothing is new.
      return {
        requestId: "r",
        entries: [],
        compactSnapshot,
        snapshotHash: host.name,
        generatedAt: "2026-01-01T00:00:00Z",
      };
    },
  };
  const { sessionStore } = await import("@/session/session-store");
  sessionStore.getState().initializeSession("s", client as unknown as DaemonClient);
  return { useHostRuntimeClient: () => client, useHostRuntimeIsConnected: () => true };
});

test("screens of one host share a request, draw only what is new, and rest while they are hidden", async () => {
  const queryClient = new QueryClient();
  const drawn: Record<string, (string | undefined)[]> = { shown: [], hidden: [] };
  function Screen({ name }: { name: string }) {
    // Reads the entries and nothing else. Reading the fetching flag too would add draws at each
    // request and break the counts below.
    const { entries } = useProvidersSnapshot("s");
    drawn[name]!.push(entries?.[0]?.label);
    return null;
  }
  const ui = (isShown: boolean) => (
    <QueryClientProvider client={queryClient}>
      <Screen name="shown" />
      <RetainedPanelActivity active={isShown}>
        <Screen name="hidden" />
      </RetainedPanelActivity>
    </QueryClientProvider>
  );
  const view = render(ui(false));
  // Exactly two draws: one before the answer and one with it.
  await waitFor(() => expect(drawn["shown"]).toEqual([undefined, "Pi"]));
  const refetch = () =>
    act(async () => {
      await queryClient.invalidateQueries({ queryKey: providersSnapshotQueryRoot("s") });
      // Gives redraws that are still waiting a turn to run before the counts are checked.
      await new Promise((resolve) => setTimeout(resolve));
    });
  await refetch();
  // The host was asked a second time, but the same content led to no third draw.
  expect([host.asked, drawn["shown"]!.length]).toEqual([2, 2]);
  host.name = "Pi 2";
  await refetch();
  expect(drawn["shown"]).toEqual([undefined, "Pi", "Pi 2"]);
  // Compared as a set because only what the hidden screen saw matters, not how often it was drawn.
  expect(new Set(drawn["hidden"])).toEqual(new Set([undefined]));
  view.rerender(ui(true));
  // Checked without waiting: the panel finds the newest entries in the shared cache as soon as it
  // is active.
  expect(drawn["hidden"]!.at(-1)).toBe("Pi 2");
  // The first load and two refetches make three; showing the second screen added none.
  expect(host.asked).toBe(3);
});
