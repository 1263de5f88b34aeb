/*
 * Drives the request handler from end to end with a faked desktop shell and a faked client. The
 * layout store, the browser records and the webviews in the document are real, so the tests check
 * the answer sent as well as what is left behind. `execute` stands for the shell, and `send`
 * collects the answers. Layout and browser stores are shared between the tests, so a test that
 * leaves a tab open would be seen by the next.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { DesktopBrowserHost } from "@/device/desktop-bridge";
import type { BrowserAutomationExecuteRequest, BrowserAutomationExecuteResponse } from "@/protocol/browser-automation";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { collectAllTabs } from "@/session/workspace-layout/layout";
import { handleBrowserAutomationRequest } from "./automation-handler";
import { getBrowserRecord } from "./browser-store";
import { endPagesWithTheirTabs } from "./workspace-browsers";

// Vitest lifts this call above the imports, so the factory has to import the memory store itself.
vi.mock("@/device/key-value-store", async () => {
  const { createMemoryStore } = await import("../../../tests/fakes/memory-store");
  return { keyValueStore: createMemoryStore() };
});

const execute = vi.fn<(request: object) => Promise<unknown>>();
const send = vi.fn<(response: BrowserAutomationExecuteResponse) => void>();
const browser: DesktopBrowserHost = {
  profilePartition: "persist:test",
  registerAttachedBrowser: async () => {},
  executeAutomationCommand: execute,
};
beforeEach(() => void vi.stubGlobal("desktop", { platform: "linux", browser }));
afterEach(() => {
  vi.useRealTimers();
  vi.resetAllMocks();
});

const listTabs = () =>
  collectAllTabs(getWorkspaceLayoutStore().getState().getWorkspaceLayout("host:w").root).flatMap(({ target }) =>
    target.kind === "browser" ? [target.browserId] : [],
  );

/**
 * Resolves with the payload sent last, once the handler is through. The default workspace "w" on
 * "host" has the layout key "host:w", which listTabs reads.
 */
async function ask(command: string, args: object = {}, workspaceId: string | undefined = "w") {
  const type = "browser.automation.execute.request";
  const request = { type, requestId: "1", agentId: "a", cwd: "/", workspaceId, command: { command, args } };
  await handleBrowserAutomationRequest(
    { sendBrowserAutomationExecuteResponse: send },
    "host",
    request as BrowserAutomationExecuteRequest,
  );
  return send.mock.lastCall?.[0].payload;
}
const refused = (code: string, message: unknown = expect.any(String), retryable = false) => ({
  requestId: "1",
  ok: false,
  error: { code, message, retryable },
});

test("a page that the shell does not tell of in time keeps its tab, and a file gets none", async () => {
  vi.useFakeTimers();
  execute.mockResolvedValue({ ok: true, result: { command: "list_tabs", tabs: [] } });
  expect(await ask("new_tab", { url: "file:///etc/passwd" })).toEqual(refused("browser_unsupported"));
  const answer = ask("new_tab", { url: "localhost:5173" });
  // Goes past the 5000 ms that the handler waits for a page to register; the shell's list stays
  // empty all that time.
  await vi.advanceTimersByTimeAsync(6000);
  expect(await answer).toEqual(refused("browser_timeout", expect.stringContaining("Timed out"), true));
  // Exactly one tab proves two things: the refused file address made none, and the timeout didn't
  // take away the one it made.
  const [browserId = "", ...others] = listTabs();
  expect(others).toEqual([]);
  expect(document.querySelector("webview")?.getAttribute("src")).toBe("http://localhost:5173");

  // No size comes of a height of 0, and that is answered like a missing tab. The valid size below
  // is rounded: 640.6 to 641 and 360.2 to 360.
  expect(await ask("resize", { browserId, width: 640.6, height: 0 })).toEqual(refused("browser_tab_not_found"));
  expect(await ask("resize", { browserId, width: 640.6, height: 360.2 })).toMatchObject({
    result: { width: 641, height: 360 },
  });
  // The tab exists, but in another workspace than the one the request names.
  expect(await ask("close_tab", { browserId }, "elsewhere")).toEqual(refused("browser_tab_not_found"));
  expect(await ask("close_tab", { browserId })).toMatchObject({ ok: true });
  expect([listTabs(), getBrowserRecord(browserId), document.querySelector("webview")]).toEqual([[], null, null]);
});

test.each([
  [{ code: "browser_busy", message: "Wait", retryable: true }, refused("browser_busy", "Wait", true)],
  [new Error("Error: No handler registered for it"), refused("browser_unsupported")],
  [new Error(""), refused("browser_unknown_error", "Browser automation failed.")],
])("a failure of the shell reaches the agent: %j", async (failure, answer) => {
  // The three cases are a failure that already has a browser code and passes through, a missing
  // handler that is recognised by its message, and an empty message that gets the general text.
  execute.mockRejectedValue(failure);
  expect(await ask("snapshot")).toEqual(answer);
});

test("an answer that cannot be sent is replaced by a failure", async () => {
  execute.mockResolvedValue({ requestId: "other", ok: true, result: "malformed" });
  send.mockImplementationOnce(() => {
    throw new Error("Expected an object");
  });
  expect(await ask("snapshot")).toEqual(refused("browser_unknown_error", "Expected an object"));
  // The first attempt already carried the request's own id in place of the shell's "other".
  expect(send.mock.calls[0]?.[0].payload).toMatchObject({ requestId: "1", ok: true });
});

test("a page ends with its workspace, and stays while its tab moves", async () => {
  const stop = endPagesWithTheirTabs();
  // The shell reports whatever tabs the layout has at that moment, so the new page counts as
  // registered at the first poll and no timers need to be faked.
  execute.mockImplementation(async () => ({
    ok: true,
    result: { tabs: listTabs().map((browserId) => ({ browserId })) },
  }));
  await ask("new_tab", { url: "localhost:5173" });
  const [browserId = ""] = listTabs();
  const { ensureSidePane, moveTabToPane, purgeWorkspace, getWorkspaceTabs } = getWorkspaceLayoutStore().getState();
  moveTabToPane("host:w", getWorkspaceTabs("host:w").at(-1)!.tabId, ensureSidePane("host:w")!);
  // Gives work queued by the move a turn, so that a page ended slightly later would be noticed.
  await Promise.resolve();
  expect(getBrowserRecord(browserId)).not.toBeNull();
  purgeWorkspace("host:w");
  await Promise.resolve();
  expect([getBrowserRecord(browserId), document.querySelector("webview")]).toEqual([null, null]);
  stop();
});
