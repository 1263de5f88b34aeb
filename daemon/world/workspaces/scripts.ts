import { createServer, type AddressInfo } from "node:net";
import { basename } from "node:path";
import { dequal } from "dequal";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { Listeners } from "../../../src/base/listeners.ts";
import type { WorkspaceScriptPayload } from "../../../src/protocol/workspace-records.ts";
import type { Terminal } from "../terminals/terminal.ts";
import type { Terminals } from "../terminals/terminals.ts";
import type { Projects } from "./projects.ts";
import { readProjectScripts, readServicePorts, type ProjectScript } from "./project-config.ts";
import { ReturningServices, type ServiceName } from "./returning-services.ts";
import { runCommand } from "./run-command.ts";
import { ServiceProxy } from "./service-proxy.ts";
import type { Workspace } from "./workspace.ts";

type Place = Pick<Workspace, "id" | "directory" | "projectId">;

interface Run extends ServiceName {
  /** Only of a service. */
  service: { port: number; hostname: string; url: string } | undefined;
  health: WorkspaceScriptPayload["health"];
}

/** In milliseconds: how long a service that has crashed rests before it starts again, at first and at most. */
const firstPause = 1000;
const longestPause = 60_000;
/** In milliseconds. A service that ran for longer than this has a new trouble when it crashes. */
const longRun = 60_000;
/** In milliseconds, of the command that names a port. */
const longestAnswer = 10_000;
/** In milliseconds. */
const startingTime = 10_000;
const restWhileStarting = 300;
const restBetweenLooks = 5000;

const keyOf = (workspaceId: string, name: string) => `${workspaceId} ${name}`;
const toLabel = (text: string) =>
  text
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "") || "service";

/** What the projects' own files offer to run, and what of it is at work, each in a terminal. */
export class Scripts {
  /** Tells in which workspace something is different. */
  readonly changes = new Listeners<string>();
  /** Whether the services that run when the daemon ends are to run again after its next start. */
  doServicesReturn = false;
  readonly returning: ReturningServices;
  readonly #terminals: Terminals;
  readonly #projects: Projects;
  readonly #proxy = new ServiceProxy();
  /** By workspace. */
  readonly #offers = new Map<string, readonly ProjectScript[]>();
  readonly #starting = new Set<string>();
  readonly #runs = new Map<string, Run>();
  readonly #exitCodes = new Map<string, number | null>();
  /** The terminal in which each one last ran. Its output can be read until that is closed. */
  readonly #lastTerminals = new Map<string, Terminal>();

  constructor(home: string, { terminals, projects }: { terminals: Terminals; projects: Projects }) {
    this.#terminals = terminals;
    this.#projects = projects;
    this.returning = new ReturningServices(home);
  }

  /**
   * To be called when the project's file may have changed. A worktree has the one that was committed, and offers what the
   * person has added since as well.
   */
  async read({ id, directory, projectId }: Place): Promise<void> {
    const own = await readProjectScripts(directory);
    const root = this.#projects.directory.get(projectId)?.projectRootPath ?? directory;
    const added = root === directory ? [] : await readProjectScripts(root);
    const offers = [...own, ...added.filter(({ name }) => !own.some((script) => script.name === name))];
    if (dequal(offers, this.#offers.get(id) ?? [])) return;
    this.#offers.set(id, offers);
    this.changes.call(id);
  }

  of(workspaceId: string): WorkspaceScriptPayload[] {
    return (this.#offers.get(workspaceId) ?? []).map(({ name, type }) => {
      const key = keyOf(workspaceId, name);
      const run = this.#runs.get(key);
      return {
        scriptName: name,
        type,
        hostname: run?.service?.hostname ?? "",
        port: run?.service?.port ?? null,
        localProxyUrl: run?.service?.url ?? null,
        publicProxyUrl: null,
        proxyUrl: run?.service?.url ?? null,
        lifecycle: run ? "running" : "stopped",
        health: run?.health ?? null,
        exitCode: run ? null : (this.#exitCodes.get(key) ?? null),
        terminalId: this.#lastTerminals.get(key)?.info.id ?? null,
      };
    });
  }

  /** Gives the terminal in which it runs. Throws when there is no such script, or it is running already. */
  async start(place: Place, name: string): Promise<string> {
    const key = keyOf(place.id, name);
    if (this.#starting.has(key) || this.#runs.has(key)) throw new Error(`${name} is running already.`);
    this.#starting.add(key);
    try {
      await this.read(place);
      const script = this.#offers.get(place.id)?.find((offer) => offer.name === name);
      if (!script) throw new Error(`This project has no script ${name}.`);
      return await this.#run(place, script);
    } finally {
      this.#starting.delete(key);
    }
  }

  /** To be called at the daemon's end, while its services still run. */
  keepServices(): Promise<void> {
    return this.returning.close(this.doServicesReturn);
  }

  async close(): Promise<void> {
    await this.#proxy.close();
  }

  async #run({ id: workspaceId, directory: cwd }: Place, { name, type, command, port }: ProjectScript) {
    const key = keyOf(workspaceId, name);
    const service = type === "service" ? await this.#makeRoom(name, cwd, port) : undefined;
    const shell = process.platform === "win32" ? ["cmd.exe", "/c"] : ["/bin/sh", "-c"];
    this.#lastTerminals.get(key)?.kill();
    const wanted = {
      name,
      staysAfterProgram: true,
      cwd,
      workspaceId,
      command: shell[0],
      args: [shell[1]!, command],
      // The second name is the one that many programs look for by themselves.
      env: service && { RUVAK_PORT: String(service.port), PORT: String(service.port) },
    };
    const terminal = await this.#terminals.create(wanted).catch((error: unknown) => {
      // The next start is to get the same name.
      if (service) this.#proxy.remove(service.hostname);
      throw error;
    });
    const run: Run = { workspaceId, name, service, health: null };
    this.#runs.set(key, run);
    const stopLooking = service && this.#lookAfter(run, service.port, terminal);
    const endReturning = service && this.returning.add(run);
    this.#lastTerminals.set(key, terminal);
    const finish = () => {
      stopLooking?.();
      endReturning?.();
      if (service) this.#proxy.remove(service.hostname);
      this.#runs.delete(key);
      this.#exitCodes.set(key, terminal.exitCode);
      this.changes.call(workspaceId);
    };
    const revive = createReviver(terminal, finish);
    terminal.end.add(() => {
      this.#lastTerminals.delete(key);
      this.changes.call(workspaceId);
    });
    terminal.programEnd.add(() => {
      if (!service || !terminal.hasCrashed) return finish();
      run.health = "unhealthy";
      this.changes.call(workspaceId);
      revive();
    });
    this.changes.call(workspaceId);
    return terminal.info.id;
  }

  async #makeRoom(name: string, cwd: string, wanted: number | null) {
    const port = wanted ?? (await this.#choosePort(name, cwd));
    // Its address would lead to the other one, which would also answer for its health.
    if (this.#proxy.leadsTo(port)) {
      throw new Error(
        `Port ${port}, which ruvak.json names for ${name}, is in use by another service. Stop that first, or take the port out: then each gets one of its own in RUVAK_PORT.`,
      );
    }
    const hostname = this.#proxy.add(`${toLabel(name)}.${toLabel(basename(cwd))}.localhost`, port);
    return { port, hostname, url: await this.#proxy.describeUrl(hostname) };
  }

  /** The one that the project's own command names, else the first free one of the project's range, else any. */
  async #choosePort(name: string, cwd: string): Promise<number> {
    const { script, range } = await readServicePorts(cwd);
    if (script) return askForPort(script, name, cwd);
    if (!range) return findFreePort(0);
    const [first, last] = range;
    for (let port = first; port <= last; port += 1) {
      const isFree = await findFreePort(port).catch(() => null);
      // One that is just starting doesn't listen yet.
      if (isFree && !this.#proxy.leadsTo(port)) return port;
    }
    throw new Error(`All ports from ${first} to ${last} are in use.`);
  }

  /** Asks a service again and again whether it answers. Gives back what ends that. */
  #lookAfter(run: Run, port: number, terminal: Terminal): () => void {
    const end = Date.now() + startingTime;
    let timer: NodeJS.Timeout | undefined;
    let isOver = false;
    const look = async () => {
      // Where the service has crashed, it is another program that answers: perhaps it has the port.
      const isHealthy = (await answers(port)) && terminal.exitCode === null;
      if (isOver) return;
      const isStarting = run.health === null && !isHealthy && Date.now() < end;
      const health = isStarting ? null : isHealthy ? "healthy" : "unhealthy";
      if (health !== run.health) {
        run.health = health;
        this.changes.call(run.workspaceId);
      }
      timer = setTimeout(() => void look(), isStarting ? restWhileStarting : restBetweenLooks);
    };
    void look();
    return () => {
      isOver = true;
      clearTimeout(timer);
    };
  }
}

/** Runs a command of the project's, which has to print the port of the service whose name it gets. */
async function askForPort(command: string, name: string, cwd: string): Promise<number> {
  const env = { RUVAK_SERVICE: name };
  const { exitCode, output } = await runCommand(command, cwd, { env, timeLimit: longestAnswer });
  const port = Number(output.trim());
  if (exitCode === 0 && Number.isInteger(port) && port > 0 && port < 65_536) return port;
  throw new Error(`The project's "portScript" names no port for ${name}: ${output.trim() || command}`);
}

/**
 * Starts a crashed program again after a pause, which grows while it goes on crashing. `giveUp` is called when the terminal
 * is closed meanwhile, or somebody has interrupted it there.
 */
function createReviver(terminal: Terminal, giveUp: () => void): () => void {
  let pause = firstPause;
  let startedAt = Date.now();
  let next: NodeJS.Timeout | undefined;
  terminal.end.add(() => {
    if (!next) return;
    clearTimeout(next);
    giveUp();
  });
  return () => {
    if (Date.now() - startedAt > longRun) pause = firstPause;
    next = setTimeout(() => {
      next = undefined;
      if (!terminal.hasCrashed) return giveUp();
      startedAt = Date.now();
      try {
        terminal.runAgain();
      } catch (error) {
        console.warn(`[Services] ${terminal.info.name} can't start again. ${toErrorMessage(error)}`);
        giveUp();
      }
    }, pause);
    pause = Math.min(2 * pause, longestPause);
  };
}

async function answers(port: number): Promise<boolean> {
  try {
    const signal = AbortSignal.timeout(2000);
    const answer = await fetch(`http://localhost:${port}`, { signal, redirect: "manual" });
    await answer.body?.cancel();
    return answer.status < 500;
  } catch {
    return false;
  }
}

/** Gives the port back, and for 0 any that is free. Fails when it is in use. */
function findFreePort(wanted: number): Promise<number> {
  const server = createServer();
  return new Promise((resolve, reject) => {
    server.on("error", reject).listen(wanted, "127.0.0.1", () => {
      const { port } = server.address() as AddressInfo;
      server.close(() => resolve(port));
    });
  });
}
