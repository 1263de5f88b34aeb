/*
 * Runs the hooks against a real store with fake options, while a host is added, probed and
 * removed. Three small components each record what they draw, so that an unneeded draw shows up as
 * an extra entry.
 */
import { act, render, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { createHostStoreOptions } from "../../tests/fakes/host-store-options";
import { createHostConnection } from "./hosts/host-connection";
import { getHostRuntimeStore } from "./store/get-host-runtime-store";
import {
  useHostRuntimeConnectionStatus,
  useHostRuntimeConnectionStatuses,
  useHostRuntimeSnapshot,
} from "./use-host-runtime";
import { useHostMutations, useHostRegistryLoaded, useHosts } from "./use-hosts";

vi.mock("expo-constants", () => ({ default: {} }));

/**
 * Made before anything renders, since the hooks ask for the store without passing options.
 */
const store = getHostRuntimeStore(createHostStoreOptions());

test("screens are drawn anew only for what they show, also of hosts that come and go", async () => {
  const drawn: Record<string, unknown[]> = { status: [], snapshot: [], statuses: [] };
  // Kept outside `List`, because `useHostValues` starts a new held list whenever it gets another
  // array.
  const both = ["a", "b"];
  function Screen() {
    drawn["status"]!.push(useHostRuntimeConnectionStatus("a"));
    return null;
  }
  function Details() {
    drawn["snapshot"]!.push(useHostRuntimeSnapshot("a")?.probeByConnectionId.size);
    return null;
  }
  function List() {
    drawn["statuses"]!.push([...useHostRuntimeConnectionStatuses(both)]);
    return null;
  }
  render([<Screen key="1" />, <Details key="2" />, <List key="3" />]);
  const { result } = renderHook(() => ({ hosts: useHosts(), loaded: useHostRegistryLoaded(), ...useHostMutations() }));
  expect(result.current).toMatchObject({ hosts: [], loaded: false });
  await act(() => store.boot());
  expect(result.current.loaded).toBe(true);

  const connection = createHostConnection({ type: "directTcp", endpoint: "a:1" });
  await act(() => store.upsertHostConnection({ serverId: "a", connection }));
  await act(() => store.runProbeCycleNow());
  expect(result.current.hosts).toBe(store.getHosts());
  // The exact list also proves that no draw happened while the status stayed the same.
  expect(drawn["status"]).toEqual(["connecting", "offline"]);
  // Checked loosely, since this component reads the whole snapshot and draws for changes other
  // than the probe count.
  expect(drawn["snapshot"]).toEqual(expect.arrayContaining([undefined, 1]));

  await act(() => result.current.removeHost("a"));
  // Without a snapshot the status falls back to "connecting", which is also why "b", never added,
  // shows it throughout.
  expect(drawn["status"]).toEqual(["connecting", "offline", "connecting"]);
  expect(drawn["snapshot"]!.at(-1)).toBeUndefined();
  expect(drawn["statuses"]).toEqual(
    ["connecting", "offline", "connecting"].map((status) => [
      ["a", status],
      ["b", "connecting"],
    ]),
  );
  expect(result.current.hosts).toEqual([]);
});
