/*
 * Binds the open and clone functions to one host for use in components. Each hook reads the
 * client, the connection state and, for opening, the host's features, and returns a callback that
 * takes the remaining arguments. The checks, the request and the store updates happen in the
 * functions it calls, which get the shared `stores` object handed in.
 */
import { useCallback } from "react";
import { useHostFeature } from "@/session/host-features";
import { sessionStore } from "@/session/session-store";
import { getHostRuntimeStore } from "../store/get-host-runtime-store";
import { useHostRuntimeClient, useHostRuntimeIsConnected } from "../use-host-runtime";
import { cloneGithubProjectDirectly, openProjectDirectly, type CloneProtocol } from "./open-project";

type ServerId = string | null | undefined;

/**
 * Lives outside the hooks, so it is the same object on every render and needs no place in the
 * dependency lists. The runtime store is looked up at each call, not when this module loads.
 */
const stores = {
  upsertProject: (...told: Parameters<ReturnType<typeof getHostRuntimeStore>["acceptProjectSnapshot"]>) =>
    getHostRuntimeStore().acceptProjectSnapshot(...told),
  setHasHydratedWorkspaces: sessionStore.getState().setHasHydratedWorkspaces,
};

/** Adds a folder of the host to its projects. */
export function useOpenProject(givenServerId: ServerId) {
  // Without an id the hooks below still run, as React requires, with an empty one. The callback
  // then gives a failure with a null error and sends nothing.
  const serverId = givenServerId?.trim() ?? "";
  const client = useHostRuntimeClient(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  const adds = useHostFeature(serverId, "projectAdd");
  const knowsProjects = useHostFeature(serverId, "stableProjectIdentity");
  // Both features are needed. With just one of them, a connected host yields the message that asks
  // for an update.
  const canAddProject = adds && knowsProjects;
  return useCallback(
    (projectPath: string) =>
      openProjectDirectly({ ...stores, serverId, client, isConnected, canAddProject, projectPath }),
    [serverId, client, isConnected, canAddProject],
  );
}

/** Has the host clone a repository into one of its folders, and adds that to its projects. */
export function useCloneGithubProject(givenServerId: ServerId) {
  const serverId = givenServerId?.trim() ?? "";
  const client = useHostRuntimeClient(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  // The callback holds the client and connection state of its render; a change of either makes a
  // new callback.
  return useCallback(
    (repo: string, targetDirectory: string, cloneProtocol?: CloneProtocol) =>
      cloneGithubProjectDirectly({
        ...stores,
        serverId,
        client,
        isConnected,
        repo,
        targetDirectory,
        cloneProtocol,
      }),
    [serverId, client, isConnected],
  );
}
