import { createServer, type RequestListener } from "node:http";
import type { AddressInfo } from "node:net";
import { DaemonLog } from "./daemon-log.ts";
import { lockData } from "./data-lock.ts";
import { findDemoFolder, findDemoProjects, makeDemo } from "./demo/make-demo.ts";
import { playUpdate } from "./demo/play-update.ts";
import { playForge } from "./demo/played-forge/played-forge.ts";
import { messages } from "./handlers/messages.ts";
import { loadIdentity } from "./identity.ts";
import { openWithAgent } from "./open-with-agent.ts";
import { RelaySwitch } from "./relay/relay-switch.ts";
import { changelogPath, serveChangelog } from "./serve-changelog.ts";
import { downloadPath, serveDownload } from "./serve-download.ts";
import { serveFolder } from "./serve-folder.ts";
import { acceptSockets } from "./sessions/accept-sockets.ts";
import { isFromHere } from "./sessions/is-from-here.ts";
import type { SessionHost } from "./sessions/session-host.ts";
import { Sessions } from "./sessions/sessions.ts";
import { StartRefusal } from "./start-refusal.ts";
import type { Agent } from "./world/agents/agent.ts";
import { clearUnbegunRuns, createScheduleRunner } from "./world/schedules/run-schedule.ts";
import type { SpeechCommands } from "./world/speech/speech.ts";
import { followTargets } from "./world/forge/follow-targets.ts";
import { archiveMerged } from "./world/workspaces/archive-merged.ts";
import { finishArchiving } from "./world/workspaces/archive-workspace.ts";
import { returnServices } from "./world/workspaces/return-services.ts";
import { openWorktreeTerminals } from "./world/workspaces/worktree-terminals.ts";
import { openWorld } from "./world/world.ts";

export interface DaemonOptions {
  /** 0 takes any free one. */
  port: number;
  /** The folder of the web build. */
  dist: string;
  /** The folder of the daemon's own data. */
  home: string;
  password?: string | undefined;
  /** The origins of pages from elsewhere that may come in without the password. */
  origins?: readonly string[] | undefined;
  /** The address to listen on. Left out: only this machine's own programs reach the daemon. */
  address?: string | undefined;
  /** Host and port of a relay through which clients can come in too, once it is switched on. */
  relay?: string | undefined;
  /** Switches it on. */
  isRelayOn?: boolean;
  /** How fast scripted agents are: 1 for people, Infinity for tests. */
  speed?: number;
  /** The desktop shell has started it, and looks after it. */
  desktopManaged?: boolean;
  /** The programs that turn speech into text and back. Without them this host takes no speech. */
  speech?: SpeechCommands;
  /** Offers all providers that there are to try, and plays scripts for those whose programs may not be installed. */
  allProviders?: boolean;
  /** Makes projects with agents at work in them when the daemon's own folder is new, and it is given no other to work in. */
  demo?: boolean;
  /** Has the app begin with one of these agents, until somebody has written to any. */
  beginsWithDemo?: boolean;
  /** How many workspaces these projects are to have, if more than a few. */
  workspaces?: number;
  /** How many sessions these projects are to have behind them, if more than a few. */
  pastSessions?: number;
  /** How many changed lines one of them is to have, besides a few. */
  changedLines?: number;
  /** The command of an agent that is to wait for its first message, as a person would type it. */
  agent?: string | undefined;
  /** Opens this folder, for that agent too. Without it the agent gets the demo project. */
  folder?: string | undefined;
  /** Says that this is its version, and offers to update itself to the real one, which installs nothing. */
  olderVersion?: string | undefined;
  /** Brings a newer version. */
  update?: SessionHost["update"];
  /** Whoever asks for a restart hears why there can be none. */
  prepareRestart?: SessionHost["prepareRestart"];
  /** Ends the process, and with "restart" has another take its place. Without it clients can't ask for that. */
  end?: SessionHost["end"];
}

export interface Daemon {
  readonly port: number;
  /** Its password and its faults can change while it runs. */
  readonly host: SessionHost;
  readonly sessions: Sessions;
  /** With it, an app reaches the daemon through the relay. Nothing while that is off. */
  readonly pairingUrl: string | undefined;
  close(): Promise<void>;
}

/**
 * Tells the app that its daemon, and the change log, are where its page came from. Without a password a line to the
 * daemon is opened at once: the app itself takes a while to arrive.
 */
const connectHere = (isOpenToAll: boolean) =>
  '<script>__RUVAK_INITIAL_DAEMON_CONNECTION__={useTls:location.protocol==="https:",' +
  'listen:location.hostname+":"+(location.port||(location.protocol==="https:"?443:80))};' +
  (isOpenToAll ? '__RUVAK_EARLY_SOCKET__=new WebSocket(location.origin.replace("http","ws")+"/ws");' : "") +
  `__RUVAK_CHANGELOG__="${changelogPath}"</script>`;

const loopbackAddresses = new Set(["127.0.0.1", "::1", "localhost"]);

/** The app's pages and its sessions on one port. */
export async function startDaemon(options: DaemonOptions): Promise<Daemon> {
  const { port, dist, home, password, origins, relay, speed, desktopManaged, demo, workspaces, agent, folder, end } =
    options;
  const { address = "127.0.0.1" } = options;
  if (!loopbackAddresses.has(address) && !password) {
    throw new StartRefusal("other machines could reach it. Give it a password with RUVAK_PASSWORD.");
  }
  let download: RequestListener | undefined;
  /** With whom the app begins, for as long as there is a reason for it. */
  let findFirstAgent: (() => Agent | undefined) | undefined;
  const pages = serveFolder(dist, connectHere(!password));
  const opening = Promise.withResolvers<void>();
  const server = createServer(async (request, response) => {
    const { url, headers } = request;
    // Nobody takes its socket yet: a page that came now would find no host, and greet its person as a newcomer.
    if (!headers.upgrade) await opening.promise;
    // The address tells the server id, with which others could take this daemon's place at the relay.
    const mayKnow = !password || isFromHere(request);
    const first = url === "/" && mayKnow ? findFirstAgent?.() : undefined;
    if (first && !first.snapshot.archivedAt) {
      const location = `/h/${identity.serverId}/agent/${first.id}`;
      response.writeHead(302, { location, "cache-control": "no-store" }).end();
    } else if (url === changelogPath) serveChangelog(request, response);
    else if (url?.startsWith(`${downloadPath}?`) && download) download(request, response);
    else pages(request, response);
  });
  // First of all, since where the port is taken another daemon may be at work on the same data.
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, address, resolve);
  });
  const taken = server.address() as AddressInfo;
  const listen = `${address.includes(":") ? `[${address}]` : address}:${taken.port}`;

  const unlockData = await lockData(home, address, taken.port).catch((error: unknown) => {
    server.close();
    throw error;
  });
  const { version, ...self } = await loadIdentity(home);
  const identity = { ...self, version: options.olderVersion ?? version };
  const world = await openWorld({
    home,
    serverId: identity.serverId,
    speed,
    speech: options.speech,
    allProviders: options.allProviders,
  });
  void finishArchiving(world);
  void returnServices(world);
  void clearUnbegunRuns(world);
  playForge(world);
  archiveMerged(world);
  followTargets(world);
  openWorktreeTerminals(world);
  if (options.isRelayOn) await world.config.apply({ relay: { enabled: true } });
  if (demo && !folder) {
    try {
      const atWork = await makeDemo(world, workspaces, options.pastSessions, options.changedLines);
      world.providers.isDemoProject = await findDemoProjects(world);
      const madeAt = new Date().toISOString();
      const isWrittenTo = () => world.agents.all.some(({ snapshot }) => (snapshot.lastUserMessageAt ?? "") > madeAt);
      if (options.beginsWithDemo) findFirstAgent = () => (isWrittenTo() ? undefined : atWork);
    } catch (error) {
      console.error("[Demo] It could not be made", error);
    }
  }
  if (agent || folder) {
    const waiting = await openWithAgent(world, folder ?? findDemoFolder(world), agent);
    // It may have worked there before.
    const toldBefore = waiting?.snapshot.lastUserMessageAt;
    if (waiting) findFirstAgent = () => (waiting.snapshot.lastUserMessageAt === toldBefore ? waiting : undefined);
  }
  world.schedules.start(createScheduleRunner(world));
  const relaySwitch = new RelaySwitch(relay, world.config);
  const host: SessionHost = {
    identity,
    world,
    messages,
    password,
    origins,
    faults: {},
    log: new DaemonLog(),
    listen,
    relay: relaySwitch,
    desktopManaged,
    update: options.olderVersion && version ? playUpdate(world.pace, version) : options.update,
    prepareRestart: options.prepareRestart,
    end,
  };
  download = serveDownload(host);
  const sessions = new Sessions(host);
  acceptSockets(server, host, sessions);
  opening.resolve();
  relaySwitch.start(identity, sessions);
  return {
    port: taken.port,
    host,
    sessions,
    get pairingUrl() {
      return relaySwitch.pairingUrl;
    },
    async close() {
      await new Promise<void>((resolve) => {
        server.close(() => resolve());
        relaySwitch.end();
        sessions.close();
        server.closeAllConnections();
      });
      await world.close();
      await unlockData();
    },
  };
}
