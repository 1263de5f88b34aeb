/*
 * Builds the navigation functions that a plugin may call and ties them to the app's real
 * navigation. The factory takes everything it touches as dependencies, so it runs without the app;
 * the hook supplies the live ones. Opening a page is the longest path: the input is checked, the
 * workspace is resolved on the chosen host, the page is created, and then the workspace is opened
 * with that page as its target.
 */
import { useMemo } from "react";
import { isHttpUrl } from "@/base/http-url";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { navigateToAgent } from "@/replica/opening-workspaces/go-to-agent";
import { navigateToWorkspace } from "@/replica/opening-workspaces/go-to-workspace";
import { sessionStore } from "@/session/session-store";
import { resolveWorkspaceMapKeyByIdentity } from "@/session/workspace-identity";
import type { PluginHostNavigation } from "../records/component-props";
import { pluginBrowserTabs } from "./plugin-browser-tabs";

interface Deps {
  browserAvailable: boolean;
  openAgent: (agent: { serverId: string; agentId: string }) => unknown;
  openWorkspace: (place: {
    serverId: string;
    workspaceId: string;
    target?: { kind: "browser"; browserId: string };
  }) => unknown;
  createBrowser: (page: { initialUrl: string }) => { browserId: string };
  /**
   * Gives null when the host has no such workspace; otherwise the id that openWorkspace is then
   * called with.
   */
  resolveWorkspace: (place: { serverId: string; workspaceId: string }) => string | null;
}

/** Moves a person around the app. Where a plugin names no host, it is the one that it is drawn for. */
export function createPluginHostNavigation(defaultServerId: string, deps: Deps): PluginHostNavigation {
  return {
    openAgent: ({ agentId, serverId }) => deps.openAgent({ serverId: serverId ?? defaultServerId, agentId }),
    openWorkspace: ({ workspaceId, serverId }) =>
      deps.openWorkspace({ serverId: serverId ?? defaultServerId, workspaceId }),
    ...(deps.browserAvailable && {
      // Present only with a browser: spreading `false` adds no key. All three checks throw before
      // anything is created.
      openBrowser({ url, ...place }) {
        if (!isHttpUrl(url)) throw new Error("Only absolute HTTP(S) URLs are supported.");
        // Trimming serves this check alone; the id is passed on as it was given.
        if (!place.workspaceId.trim()) throw new Error("workspaceId is required.");
        const serverId = place.serverId ?? defaultServerId;
        const workspaceId = deps.resolveWorkspace({ serverId, workspaceId: place.workspaceId });
        if (workspaceId === null) throw new Error("Workspace is unavailable on the requested host.");
        // The page has to exist first, because the target names it by its browserId.
        const { browserId } = deps.createBrowser({ initialUrl: url });
        deps.openWorkspace({ serverId, workspaceId, target: { kind: "browser", browserId } });
      },
    }),
  };
}

/**
 * The result stays the same object until serverId changes, so it can serve as a stable prop or
 * dependency.
 */
export function usePluginHostNavigation(serverId: string): PluginHostNavigation {
  return useMemo(
    () =>
      createPluginHostNavigation(serverId, {
        browserAvailable: isDesktopShellRuntime(),
        openAgent: navigateToAgent,
        openWorkspace: navigateToWorkspace,
        createBrowser(page) {
          // Read at the time of the call, so the port may be filled after this hook has run.
          const create = pluginBrowserTabs.current;
          if (!create) throw new Error("The app can't open pages yet.");
          return create(page);
        },
        // Looks the session up on each call, so workspaces that arrive later are found without a
        // new navigation object.
        resolveWorkspace: ({ serverId: id, workspaceId }) =>
          resolveWorkspaceMapKeyByIdentity({
            workspaces: sessionStore.getState().sessions.get(id)?.workspaces,
            workspaceId,
          }),
      }),
    [serverId],
  );
}
