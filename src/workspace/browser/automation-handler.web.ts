/*
 * Answers what a host's agents ask of the browser tabs in the desktop window. Requests come in
 * through the mounted subscription, and `execute` checks whose page is meant and picks the way.
 * Opening, resizing and closing are done here, because they change the layout and the browser
 * records; the other commands go to the desktop shell. Failures are thrown along the way and
 * turned into an answer in one place, handleBrowserAutomationRequest. The stores must have loaded
 * their kept state before any tab is looked up.
 */
import { toErrorMessage } from "@/base/error-message";
import { isRecord } from "@/base/is-record";
import type { DaemonClient } from "@/client/daemon-client";
import { getDesktopHost, type DesktopBrowserHost } from "@/device/desktop-bridge";
import {
  BROWSER_AUTOMATION_COMMAND_NAMES,
  type BrowserAutomationExecuteRequest,
  type BrowserAutomationExecuteResponse,
} from "@/protocol/browser-automation";
import { sessionStore } from "@/session/session-store";
import { buildWorkspaceTabPersistenceKey, findServerIdOfWorkspaceKey } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { collectAllTabs } from "@/session/workspace-layout/layout";
import { createFixedBrowserViewport } from "./browser-records";
import { createWorkspaceBrowser, getBrowserRecord, getBrowserStore } from "./browser-store";
import { isLoadableUrl, normalizeBrowserUrl } from "./browser-url";
import { canShowPages, ensureResidentBrowserWebview, resizeResidentBrowserWebview } from "./resident-webviews";
import { removeWorkspaceBrowser } from "./workspace-browsers";

type Request = BrowserAutomationExecuteRequest;
type Result = Extract<BrowserAutomationExecuteResponse["payload"], { ok: true }>["result"];
/**
 * Picks the arguments that belong to one command out of the union of requests.
 */
type ArgsOf<Name> = Extract<Request["command"], { command: Name }>["args"];

const unavailable = "Browser automation is not available in this app runtime.";
/**
 * With a pause of 100 ms between polls this allows at most some 50 of them.
 */
const REGISTRATION_WAIT_MS = 5000;
const REGISTRATION_POLL_MS = 100;

/**
 * Carries the code and the retry hint that describeFailure reads back when the answer is built.
 */
class BrowserAutomationError extends Error {
  readonly code: string;
  readonly retryable: boolean;

  constructor(code: string, message: string, retryable = false) {
    super(message);
    this.code = code;
    this.retryable = retryable;
  }
}

const tabNotFound = (browserId: string) =>
  new BrowserAutomationError("browser_tab_not_found", `No browser tab found for ID: ${browserId}`);
const noWorkspace = (verb: "create" | "close") =>
  new BrowserAutomationError("browser_unsupported", `Cannot ${verb} a browser tab without a workspace context.`);

function describeFailure(failure: unknown) {
  // A failure with a "browser_" code and a message keeps both, whether it was thrown here or came
  // from the shell. Retryable has to be exactly true; anything else counts as false.
  if (isRecord(failure)) {
    const { code, message, retryable } = failure;
    if (typeof code === "string" && code.startsWith("browser_") && typeof message === "string" && message)
      return { code, message, retryable: retryable === true };
  }
  const message = toErrorMessage(failure);
  return message.includes("No handler registered")
    ? {
        code: "browser_unsupported",
        message: "Browser automation is not implemented by this app build yet.",
        retryable: false,
      }
    : { code: "browser_unknown_error", message: message || "Browser automation failed.", retryable: false };
}

const layouts = () => getWorkspaceLayoutStore().getState();

/**
 * Searches all panes of one workspace. Undefined also means that the page may have its tab in
 * another workspace.
 */
function findTabId(workspaceKey: string, browserId: string): string | undefined {
  const tabs = collectAllTabs(layouts().getWorkspaceLayout(workspaceKey).root);
  return tabs.find(({ target }) => target.kind === "browser" && target.browserId === browserId)?.tabId;
}

/**
 * A host's agents may not touch the pages of other hosts. A page without any tab belongs to none, and may be used by
 * all.
 */
function mayDrive(serverId: string, browserId: string): boolean {
  const owners = Object.keys(layouts().layoutByWorkspace).filter((key) => findTabId(key, browserId));
  // The asking host is put in by hand, so its own workspace keys are recognised even when it has
  // no entry among the sessions.
  const hosts = [serverId, ...sessionStore.getState().sessions.keys()];
  return owners.length === 0 || owners.some((key) => findServerIdOfWorkspaceKey(key, hosts) === serverId);
}

/** The shell lists the pages of all hosts. */
function keepOwnTabs(serverId: string, answer: unknown): unknown {
  // An answer without a list of tabs, such as a failure, goes on unchanged.
  if (!isRecord(answer) || !isRecord(answer["result"]) || !Array.isArray(answer["result"]["tabs"])) return answer;
  const tabs = (answer["result"]["tabs"] as unknown[]).filter(
    (tab) => isRecord(tab) && typeof tab["browserId"] === "string" && mayDrive(serverId, tab["browserId"]),
  );
  return { ...answer, result: { ...answer["result"], tabs } };
}

/**
 * Asks the shell for its list until the new page is in it, as commands for that page go through
 * the shell. The polls have an id of their own, derived from the request: "1" becomes
 * "1:list_tabs".
 */
async function waitForRegistration(request: Request, browserId: string, browser: DesktopBrowserHost): Promise<boolean> {
  const { agentId, cwd, workspaceId } = request;
  const poll = {
    type: request.type,
    requestId: `${request.requestId}:list_tabs`,
    agentId,
    cwd,
    workspaceId,
    command: { command: "list_tabs", args: {} },
  };
  const deadline = Date.now() + REGISTRATION_WAIT_MS;
  while (Date.now() < deadline) {
    const answer = await browser.executeAutomationCommand?.(poll);
    // A failed or malformed answer counts as an empty list, so the polling goes on. A call that
    // rejects ends the wait and fails the request.
    const result = isRecord(answer) && answer["ok"] === true ? answer["result"] : undefined;
    const tabs = isRecord(result) && Array.isArray(result["tabs"]) ? (result["tabs"] as unknown[]) : [];
    if (tabs.some((tab) => isRecord(tab) && tab["browserId"] === browserId)) return true;
    await new Promise((resolve) => setTimeout(resolve, REGISTRATION_POLL_MS));
  }
  return false;
}

/**
 * The checks come before anything is created, so a refusal up to that point leaves nothing to
 * undo.
 */
async function openTab(request: Request, { url }: ArgsOf<"new_tab">, serverId: string, browser?: DesktopBrowserHost) {
  const { workspaceId = "" } = request;
  const workspaceKey = buildWorkspaceTabPersistenceKey({ serverId, workspaceId });
  if (!workspaceKey) throw noWorkspace("create");
  if (!canShowPages()) throw new BrowserAutomationError("browser_unsupported", unavailable);
  // The page would stay empty, and the agent would take that for what is there.
  const wanted = normalizeBrowserUrl(url);
  if (!isLoadableUrl(wanted))
    throw new BrowserAutomationError("browser_unsupported", `Browser tabs open no such address: ${wanted}`);
  const { browserId, url: address } = createWorkspaceBrowser({ initialUrl: wanted });
  const target = { kind: "browser" as const, browserId };
  // The record has to exist before its tab. If the layout doesn't take the tab, the record is
  // removed again, or it would stay without one. The background intent is for a tab that an agent,
  // and not the person, has asked for.
  if (!layouts().openTab({ workspaceKey, target, intent: "background" })) {
    getBrowserStore().getState().removeBrowser(browserId);
    throw noWorkspace("create");
  }
  // The page is created at once, since a tab in the background may not be drawn and the shell
  // could then never report it. Without a shell that takes commands there is nothing to wait for.
  if (browser?.executeAutomationCommand) {
    ensureResidentBrowserWebview({ browserId, workspaceId, url: address });
    if (!(await waitForRegistration(request, browserId, browser))) {
      // Tab and record stay after a timeout, and the answer is marked as retryable.
      const message = `Timed out waiting for browser tab ${browserId} to register with the browser automation host. Try browser_new_tab again.`;
      throw new BrowserAutomationError("browser_timeout", message, true);
    }
  }
  return { command: "new_tab", browserId, workspaceId, url: address };
}

function resize({ browserId, width, height }: ArgsOf<"resize">, workspaceKey: string | null): Result {
  // A tab in another workspace is answered just like a missing one.
  if (!getBrowserRecord(browserId) || (workspaceKey && !findTabId(workspaceKey, browserId)))
    throw tabNotFound(browserId);
  // The size that was really applied is what gets stored and reported: a request for 640.6 by
  // 360.2 gives 641 by 360. When there is none, the record stays as it was.
  const size = resizeResidentBrowserWebview({ browserId, width, height });
  if (!size) throw tabNotFound(browserId);
  const viewport = createFixedBrowserViewport(size.width, size.height);
  getBrowserStore().getState().updateBrowser(browserId, { viewport });
  return { command: "resize", browserId, ...size };
}

async function closeTab({ browserId }: ArgsOf<"close_tab">, workspaceKey: string | null): Promise<Result> {
  if (!workspaceKey) throw noWorkspace("close");
  const tabId = findTabId(workspaceKey, browserId);
  if (!tabId || !getBrowserRecord(browserId)) throw tabNotFound(browserId);
  // The tab goes first and then its page, so that no tab is left showing a page that has ended.
  layouts().closeTab(workspaceKey, tabId, "others");
  await removeWorkspaceBrowser(browserId);
  return { command: "close_tab", browserId };
}

/** Carries out what an agent asks of the browser tabs, and gives the answer's payload. */
async function execute(request: Request, serverId: string): Promise<BrowserAutomationExecuteResponse["payload"]> {
  const { requestId, command, workspaceId = "" } = request;
  // Whose tabs there are is known only then.
  await Promise.all([getBrowserStore().kept.ready, getWorkspaceLayoutStore().kept?.ready]);
  const browser = getDesktopHost()?.browser;
  const workspaceKey = buildWorkspaceTabPersistenceKey({ serverId, workspaceId });
  // Commands such as "new_tab" and "list_tabs" name no page and skip the check of ownership.
  const named = "browserId" in command.args ? command.args.browserId : undefined;
  if (typeof named === "string" && !mayDrive(serverId, named)) throw tabNotFound(named);
  switch (command.command) {
    case "new_tab":
      return { requestId, ok: true, result: await openTab(request, command.args, serverId, browser) };
    case "resize":
      return { requestId, ok: true, result: resize(command.args, workspaceKey) };
    case "close_tab":
      return { requestId, ok: true, result: await closeTab(command.args, workspaceKey) };
    default: {
      // Needed for the commands that the shell carries out; those above are handled without this
      // condition.
      if (!browser?.executeAutomationCommand) throw new BrowserAutomationError("browser_unsupported", unavailable);
      // The shell gets the request as it came. Its answer is spread before requestId, so the
      // request's own id wins over whatever id the shell has put in.
      const given = await browser.executeAutomationCommand(request);
      const answer = command.command === "list_tabs" ? keepOwnTabs(serverId, given) : given;
      // The client checks the answer's form when it sends it.
      return { ...(answer as BrowserAutomationExecuteResponse["payload"]), requestId };
    }
  }
}

type AnsweringClient = Pick<DaemonClient, "sendBrowserAutomationExecuteResponse">;

/** Each request gets one answer, also when the first one cannot be sent. */
export async function handleBrowserAutomationRequest(
  client: AnsweringClient,
  serverId: string,
  request: Request,
): Promise<void> {
  const type = "browser.automation.execute.response";
  try {
    // Sending lies inside the try on purpose: if the client rejects the form of a shell's answer,
    // the catch below still gives the agent a failure instead of silence.
    client.sendBrowserAutomationExecuteResponse({ type, payload: await execute(request, serverId) });
  } catch (failure) {
    const payload = { requestId: request.requestId, ok: false as const, error: describeFailure(failure) };
    try {
      client.sendBrowserAutomationExecuteResponse({ type, payload });
    } catch {
      // The line is cut, and the daemon has given up on the request.
    }
  }
}

/** Offers the desktop window's browser tabs to the agents of a host. Gives back what ends it. */
export function mountBrowserAutomationDaemonClientHandler(
  client: DaemonClient,
  { serverId }: { serverId: string },
): () => void {
  // Tells the daemon which commands this window takes; requests reach the window through the
  // registration's subscription.
  const registration = client.registerBrowserHost({
    hostKind: "desktop app",
    supportedCommands: [...BROWSER_AUTOMATION_COMMAND_NAMES],
  });
  const stop = registration.subscribe({
    // There is no earlier state to take over: requests arrive as updates.
    snapshot() {},
    update(message) {
      if (message.type === "browser.automation.execute.request")
        void handleBrowserAutomationRequest(client, serverId, message);
    },
  });
  return () => {
    // Listening ends before the registration is given back, so no request is taken up during the
    // release. A failed release is just logged, because the caller doesn't wait for it.
    stop();
    registration.release().catch((error: unknown) => console.warn("Failed to release browser host", error));
  };
}
