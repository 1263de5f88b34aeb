import type { DaemonPermission } from "../../protocol/daemon-config.ts";
import type { ClientCore } from "../client-core.ts";
import type { FieldsOf } from "../message-types.ts";
import { createAsk } from "./ask.ts";
import { requireFeature } from "./require-feature.ts";

/** The daemon's relationship with a hub. */
export function hubOperations({ connection, requests }: ClientCore) {
  const ask = createAsk(requests);
  const requireHubRelationshipSupport = () =>
    requireFeature(connection, "hubRelationship", "use Hub relationship management");

  return {
    requireHubRelationshipSupport,
    async connectHub(hubUrl: string, token: string, permissions: DaemonPermission[] = [], requestId?: string) {
      requireHubRelationshipSupport();
      return ask({ type: "hub.management.daemon.connect.request", hubUrl, token, permissions }, requestId);
    },
    async updateHubPermissions(
      change: FieldsOf<"hub.management.daemon.permissions.update.request">,
      requestId?: string,
    ) {
      requireHubRelationshipSupport();
      return ask({ type: "hub.management.daemon.permissions.update.request", ...change }, requestId);
    },
    async getHubStatus(requestId?: string) {
      requireHubRelationshipSupport();
      return ask({ type: "hub.management.daemon.get_status.request" }, requestId);
    },
    async disconnectHub(force = false, requestId?: string) {
      requireHubRelationshipSupport();
      return ask({ type: "hub.management.daemon.disconnect.request", force }, requestId);
    },
  };
}
