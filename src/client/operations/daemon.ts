import type { BrowserAutomationExecuteResponse } from "../../protocol/browser-automation.ts";
import type { ClientCore } from "../client-core.ts";
import type { FieldsOf } from "../message-types.ts";
import type { RequestOptions } from "../requests/requests.ts";
import type { ObserveOptions } from "../subscriptions/connection-subscriptions.ts";
import { askForStatus } from "./ask-for-status.ts";
import { createAsk } from "./ask.ts";
import { requireFeature } from "./require-feature.ts";

const UPDATE_TIMEOUT_MS = 300_000;
const UNREGISTER_TIMEOUT_MS = 2000;

/** The daemon itself, and what it is to know of this device. */
export function daemonOperations({ connection, requests, subscriptions }: ClientCore) {
  const ask = createAsk(requests);
  const requireDaemonConfigReloadSupport = () =>
    requireFeature(connection, "daemonConfigReload", "reload daemon configuration");

  return {
    getDaemonConfig: (requestId?: string) => ask({ type: "get_daemon_config_request" }, requestId),
    /** Gives the whole configuration as it is after the change. */
    patchDaemonConfig: (config: FieldsOf<"set_daemon_config_request">["config"], requestId?: string) =>
      ask({ type: "set_daemon_config_request", config }, requestId),
    requireDaemonConfigReloadSupport,
    async reloadDaemonConfig(requestId?: string) {
      requireDaemonConfigReloadSupport();
      return ask({ type: "daemon.config.reload.request" }, requestId);
    },

    async getDaemonStatus({ requestId, timeout }: RequestOptions = {}) {
      requireFeature(connection, "daemonStatusRpc", "read daemon status");
      return ask({ type: "daemon.get_status.request" }, requestId, timeout);
    },
    getDaemonPairingOffer: ({ requestId, timeout }: RequestOptions = {}) =>
      ask({ type: "daemon.get_pairing_offer.request" }, requestId, timeout),
    collectDiagnostics: (requestId?: string) => ask({ type: "diagnostics.request" }, requestId),

    /** Its progress comes as "daemon.update.progress" events that carry the request's id. */
    updateDaemon: (requestId?: string) => ask({ type: "daemon.update.request" }, requestId, UPDATE_TIMEOUT_MS),
    /** Says when the daemon has agreed to restart. */
    restartServer(reason?: string, requestId?: string, { timeout }: Pick<RequestOptions, "timeout"> = {}) {
      const request = { type: "restart_server_request" as const, reason: reason?.trim() ? reason : undefined };
      return askForStatus(requests, request, "restart_requested", requestId, timeout);
    },
    /** Says when the daemon has agreed to end. */
    shutdownServer: ({ requestId, timeout }: RequestOptions = {}) =>
      askForStatus(requests, { type: "shutdown_server_request" }, "shutdown_requested", requestId, timeout),

    /** Has the daemon send notifications to this device. Nothing says whether it will. */
    registerPushToken(token: string): void {
      requests.sendSessionMessage({ type: "register_push_token", token });
    },
    async unregisterPushToken(token: string): Promise<void> {
      await ask({ type: "push.unregister.request", token }, undefined, UNREGISTER_TIMEOUT_MS);
    },

    /** Offers this app's browser tabs to the daemon's agents. Their commands are the subscription's updates. */
    registerBrowserHost: (host: FieldsOf<"browser.host.register.request">, options?: ObserveOptions) =>
      subscriptions.observe(
        "browser.host.register.response",
        { type: "browser.host.register.request", ...host },
        options,
      ),
    sendBrowserAutomationExecuteResponse(response: BrowserAutomationExecuteResponse): void {
      requests.sendSessionMessageStrict(response);
    },
  };
}
