import { toErrorMessage } from "../../src/base/error-message.ts";
import { MutableDaemonConfigSchema, type MutableDaemonConfigPatch } from "../../src/protocol/daemon-config.ts";
import type { MessageFamily, RequestContext } from "../sessions/message-family.ts";

const startedAt = new Date().toISOString();

/** Settings that this host keeps for others, and does nothing by. */
const unheeded = ["git", "trustedProxies", "app", "catalogRefreshTimeoutMs"];
const heeded = Object.keys(MutableDaemonConfigSchema.shape).filter((name) => !unheeded.includes(name));

function describeDaemon({ host, world }: RequestContext) {
  const { serverId, version } = host.identity;
  const { pid, execPath: nodePath } = process;
  return { serverId, version, pid, nodePath, startedAt, listen: host.listen, providers: world.providers.availability };
}

const toMegabytes = (bytes: number) => `${Math.round(bytes / 1024 ** 2)} MB`;

function describeProcess() {
  const { rss, heapUsed } = process.memoryUsage();
  return {
    uptime: `${Math.round(process.uptime())} s`,
    memory: `${toMegabytes(rss)}, ${toMegabytes(heapUsed)} of it in use by scripts`,
    node: process.version,
    folder: process.cwd(),
  };
}

/** What nothing here would follow can't be turned on. What has been can still be turned off. */
function findRefusal(patch: MutableDaemonConfigPatch, host: RequestContext["host"]): string | undefined {
  const name = unheeded.find((each) => patch[each] !== undefined);
  if (name) return `This host does nothing by "${name}", so it can't be set here.`;
  if (patch.relay?.enabled && !host.relay.endpoint)
    return (
      "This host knows no relay. Start it with the address of one in RUVAK_RELAY. Devices in its own network need none: " +
      "RUVAK_LISTEN=0.0.0.0 and a RUVAK_PASSWORD let them in."
    );
  return undefined;
}

async function updateDaemon({ host, world, send }: RequestContext, requestId: string): Promise<undefined> {
  const { update, identity } = host;
  const end = requireEnd(host);
  if (!update) throw new Error("This host can't update itself.");
  const answer = { requestId, previousVersion: identity.version };
  try {
    await world.config.check();
    const newVersion = await update((phase) => send({ type: "daemon.update.progress", payload: { requestId, phase } }));
    send({ type: "daemon.update.response", payload: { ...answer, success: true, error: null, newVersion } });
    world.scripts.doServicesReturn = true;
    setImmediate(() => end("update"));
  } catch (error) {
    const failure = { success: false, error: toErrorMessage(error), newVersion: null };
    send({ type: "daemon.update.response", payload: { ...answer, ...failure } });
  }
}

function requireEnd({ end }: RequestContext["host"]) {
  if (!end) throw new Error("This host can't be stopped from here.");
  return end;
}

/** The answer goes out before the process ends, and to a restart only when that will succeed. */
async function endDaemon(
  { host, world, client, send }: RequestContext,
  how: "restart" | "shutdown",
  answer: object,
): Promise<undefined> {
  const end = requireEnd(host);
  if (how === "restart") {
    await world.config.check();
    await host.prepareRestart?.();
  }
  send({ type: "status", payload: { status: `${how}_requested`, clientId: client.clientId, ...answer } });
  world.scripts.doServicesReturn = how === "restart";
  setImmediate(() => end(how));
}

export const daemon: MessageFamily = {
  features: [
    "daemonStatusRpc",
    "daemonConfigReload",
    "daemonDiagnostics",
    "agentProfiles",
    "pushTokenRevocation",
    "relayConfig",
  ],
  handlers: {
    get_daemon_config_request: (_message, { world: { config } }) => ({ config: config.value }),
    async set_daemon_config_request({ config: patch }, { host, world: { config } }) {
      const refusal = findRefusal(patch, host);
      if (refusal) throw new Error(refusal);
      await config.apply(patch);
      return { config: config.value };
    },
    async "daemon.config.reload.request"(_message, { world: { config } }) {
      const before = config.value;
      await config.reload();
      const appliedPaths = heeded.filter((name) => JSON.stringify(before[name]) !== JSON.stringify(config.value[name]));
      return { appliedPaths, restartRequiredPaths: [], overrideControlledPaths: [] };
    },

    "daemon.get_status.request": (_message, context) => describeDaemon(context),
    "daemon.get_pairing_offer.request"(_message, { host }) {
      const { pairingUrl } = host.relay;
      return { url: pairingUrl ?? "", relayEnabled: pairingUrl !== undefined };
    },
    "diagnostics.request"(_message, context) {
      const { providers, ...facts } = describeDaemon(context);
      const { agents, workspaces, projects } = context.world;
      const counts = {
        agents: agents.all.length,
        workspaces: workspaces.directory.entries.length,
        projects: projects.all.length,
        providers: providers.filter(({ available }) => available).length,
      };
      const lines = Object.entries({ ...facts, ...describeProcess(), ...counts });
      const described = lines.map(([name, value]) => `${name}: ${value}`);
      return { diagnostic: ["Daemon", ...described, "log:", ...context.host.log.lines].join("\n  ") };
    },
    async register_push_token({ token }, { world }) {
      await world.pushNotifications.add(token);
      return undefined;
    },
    async "push.unregister.request"({ token }, { world }) {
      await world.pushNotifications.remove(token);
      return {};
    },

    "daemon.update.request": ({ requestId }, context) => updateDaemon(context, requestId),
    restart_server_request: ({ reason, requestId }, context) => endDaemon(context, "restart", { reason, requestId }),
    shutdown_server_request: ({ requestId }, context) => endDaemon(context, "shutdown", { requestId }),
  },
  events: {
    "status.daemon_config_changed":
      ({ config }) =>
      (push) =>
        config.changes.add((value) =>
          push({ type: "status", payload: { status: "daemon_config_changed", config: value } }),
        ),
  },
};
