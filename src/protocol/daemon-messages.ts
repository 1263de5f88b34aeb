import { z } from "zod";
import { MutableDaemonConfigPatchSchema, MutableDaemonConfigSchema } from "./daemon-config.ts";
import { envelope, request, response } from "./message.ts";

const text = z.string().nullable();
const mayLack = z.string().nullish();

/** An answer that keeps what newer daemons add to it. */
function openResponse<const Type extends string, Fields extends z.ZodRawShape>(type: Type, fields: Fields) {
  return envelope(type, z.looseObject({ requestId: z.string(), ...fields }));
}

// Configuration

export const GetDaemonConfigRequestSchema = request("get_daemon_config_request");
export const GetDaemonConfigResponseSchema = openResponse("get_daemon_config_response", {
  config: MutableDaemonConfigSchema,
});

export const SetDaemonConfigRequestSchema = request("set_daemon_config_request", {
  config: MutableDaemonConfigPatchSchema,
});
/** Brings the whole configuration as it now is. */
export const SetDaemonConfigResponseSchema = openResponse("set_daemon_config_response", {
  config: MutableDaemonConfigSchema,
});

/** Has the daemon read its configuration again from where it keeps it. */
export const DaemonConfigReloadRequestSchema = request("daemon.config.reload.request");
export const DaemonConfigReloadResponseSchema = openResponse("daemon.config.reload.response", {
  appliedPaths: z.array(z.string()),
  restartRequiredPaths: z.array(z.string()),
  /** Unchanged, since something else has the last word on them. */
  overrideControlledPaths: z.array(z.string()),
});

// State

export const DaemonGetStatusRequestSchema = request("daemon.get_status.request");
export const DaemonGetStatusResponseSchema = openResponse("daemon.get_status.response", {
  serverId: z.string(),
  version: mayLack,
  /** The daemon's process. Every restart and update begins another one. */
  pid: z.number(),
  nodePath: z.string(),
  startedAt: mayLack,
  listen: text,
  relay: z
    .object({
      enabled: z.boolean(),
      endpoint: z.string(),
      publicEndpoint: z.string(),
      useTls: z.boolean(),
      publicUseTls: z.boolean(),
    })
    .nullish(),
  providers: z.array(z.object({ provider: z.string(), available: z.boolean(), error: mayLack })),
});

export const DaemonGetPairingOfferRequestSchema = request("daemon.get_pairing_offer.request");
export const DaemonGetPairingOfferResponseSchema = openResponse("daemon.get_pairing_offer.response", {
  /** What another device opens or scans. */
  url: z.string(),
  qr: mayLack,
  relayEnabled: z.boolean(),
});

export const DiagnosticsRequestSchema = request("diagnostics.request");
export const DiagnosticsResponseSchema = openResponse("diagnostics.response", { diagnostic: z.string() });

// Update, restart and end

export const DaemonUpdateRequestSchema = request("daemon.update.request");
/** Pushed with the id of the update's request while it runs. */
export const DaemonUpdateProgressSchema = response("daemon.update.progress", {
  phase: z.enum(["starting", "downloading", "installing", "complete"]),
});
export const DaemonUpdateResponseSchema = response("daemon.update.response", {
  success: z.boolean(),
  error: text,
  previousVersion: text,
  newVersion: text,
});

/** Answered by the status "restart_requested". */
export const RestartServerRequestSchema = request("restart_server_request", { reason: z.string().optional() });
/** Answered by the status "shutdown_requested". */
export const ShutdownServerRequestSchema = request("shutdown_server_request");

// Push notifications

export const RegisterPushTokenSchema = z.object({ type: z.literal("register_push_token"), token: z.string() });
export const PushUnregisterRequestSchema = request("push.unregister.request", { token: z.string() });
export const PushUnregisterResponseSchema = response("push.unregister.response");

export const daemonInboundMessages = [
  GetDaemonConfigRequestSchema,
  SetDaemonConfigRequestSchema,
  DaemonConfigReloadRequestSchema,
  DaemonGetStatusRequestSchema,
  DaemonGetPairingOfferRequestSchema,
  DiagnosticsRequestSchema,
  DaemonUpdateRequestSchema,
  RestartServerRequestSchema,
  ShutdownServerRequestSchema,
  RegisterPushTokenSchema,
  PushUnregisterRequestSchema,
] as const;

export const daemonOutboundMessages = [
  GetDaemonConfigResponseSchema,
  SetDaemonConfigResponseSchema,
  DaemonConfigReloadResponseSchema,
  DaemonGetStatusResponseSchema,
  DaemonGetPairingOfferResponseSchema,
  DiagnosticsResponseSchema,
  DaemonUpdateProgressSchema,
  DaemonUpdateResponseSchema,
  PushUnregisterResponseSchema,
] as const;
