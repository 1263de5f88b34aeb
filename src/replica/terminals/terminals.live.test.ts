/*
 * Runs the terminals query against a local daemon. The first fetch finds an empty list, then
 * terminals created at the host show up through the push router, and last the cache is edited by
 * hand as the app does ahead of the host.
 */
import { QueryClient, QueryObserver } from "@tanstack/query-core";
import { expect, test, vi } from "vitest";
import { prepareLocalDaemon } from "../../../tests/local-daemon.ts";
import { sessionStore } from "@/session/session-store";
import { mountServerDataPushRouter } from "../server-data/push-router";
import { removeTerminalFromPayload, upsertCreatedTerminalPayload } from "./terminal-list";
import { workspaceTerminalsQuery, type TerminalList } from "./workspace-terminals-query";

const local = prepareLocalDaemon();

test("a workspace's terminals are there before the host tells, and as it tells", async () => {
  const client = await local.connect();
  const queryClient = new QueryClient();
  const fetchProvidersSnapshot = vi.fn<() => Promise<never>>();
  mountServerDataPushRouter({ client, queryClient, serverId: "s", fetchProvidersSnapshot });
  const place = { serverId: "s", workspaceDirectory: local.home, workspaceId: "w" };
  // The query's function asks for the client by server id, so the session is set up before the
  // observer subscribes.
  sessionStore.getState().initializeSession("s", client);
  const options = workspaceTerminalsQuery({ ...place, enabled: true });
  // Data never goes stale by age here, so "Build" cannot show up just because the list grew old.
  const observer = new QueryObserver(queryClient, { ...options, staleTime: Infinity });
  // An observer fetches only once it has a subscriber.
  observer.subscribe(() => {});
  const names = () => observer.getCurrentResult().data?.terminals.map(({ name }) => name);
  await vi.waitFor(() => expect(names()).toEqual([]));

  const create = (name: string) => client.createTerminal(local.home, name, undefined, { workspaceId: "w" });
  await create("Build");
  await vi.waitFor(() => expect(names()).toEqual(["Build"]));
  const { terminal } = await create("Test");
  const show = (title: string) =>
    queryClient.setQueryData<TerminalList>(options.queryKey, (current) =>
      upsertCreatedTerminalPayload({ current, terminal: { ...terminal!, title }, workspaceDirectory: local.home }),
    );
  // Two, whether or not the host has told of "Test" by now: an entry with its id is replaced, and
  // a missing one is appended.
  expect(show("vitest")!.terminals).toHaveLength(2);
  expect(show("")!.terminals[1]).toEqual({ id: terminal!.id, name: "Test" });
  queryClient.setQueryData(options.queryKey, removeTerminalFromPayload(terminal!.id));
  expect(names()).toEqual(["Build"]);
  await client.killTerminal(terminal!.id);
});
