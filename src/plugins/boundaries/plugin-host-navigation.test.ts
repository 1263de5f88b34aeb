/*
 * These tests run the navigation object against mocked dependencies. They check which host a call
 * lands on, that page opening exists only where a browser is available, and that bad input is
 * refused before a page is created. Each test builds its mocks anew, so call counts do not carry
 * over.
 */
import { expect, test, vi } from "vitest";
import { createPluginHostNavigation } from "./plugin-host-navigation";

/**
 * Knows the workspace "w" alone; every other id gives null, which is how the "gone" case below
 * comes about.
 */
const resolveWorkspace = ({ workspaceId }: { workspaceId: string }) => (workspaceId === "w" ? "w" : null);

function createNavigation(browserAvailable = true) {
  const openWorkspace = vi.fn<(place: object) => void>();
  const openAgent = vi.fn<(agent: object) => void>();
  const createBrowser = vi.fn<() => { browserId: string }>(() => ({ browserId: "b" }));
  const deps = { browserAvailable, openWorkspace, openAgent, createBrowser, resolveWorkspace };
  return { ...deps, navigation: createPluginHostNavigation("own", deps) };
}

test("where a plugin names no host, its own is meant", () => {
  const { navigation, openAgent, openWorkspace } = createNavigation();
  navigation.openAgent({ agentId: "a" });
  navigation.openAgent({ agentId: "a", serverId: "other" });
  expect(openAgent.mock.calls).toEqual([[{ serverId: "own", agentId: "a" }], [{ serverId: "other", agentId: "a" }]]);
  // A serverId of null falls back to the own host just as a missing one does.
  navigation.openBrowser?.({ url: "https://a.example", workspaceId: "w", serverId: null });
  const target = { kind: "browser", browserId: "b" };
  expect(openWorkspace).toHaveBeenCalledExactlyOnceWith({ serverId: "own", workspaceId: "w", target });
  // The key itself must be absent, so that its presence tells whether pages can be opened.
  expect(createNavigation(false).navigation).not.toHaveProperty("openBrowser");
});

test.each([
  ["ftp://a.example", "w", "Only absolute HTTP(S) URLs are supported."],
  ["/here", "w", "Only absolute HTTP(S) URLs are supported."],
  ["https://a.example", " ", "workspaceId is required."],
  ["https://a.example", "gone", "Workspace is unavailable on the requested host."],
])("%s in workspace %j opens nothing", (url, workspaceId, reason) => {
  const { navigation, createBrowser } = createNavigation();
  expect(() => navigation.openBrowser?.({ url, workspaceId })).toThrow(reason);
  // The checks come before creation, so a refused call leaves no page behind.
  expect(createBrowser).not.toHaveBeenCalled();
});
