/*
 * Drives a daemon, browser tabs and a second client through random steps while lines are cut and
 * processes frozen or killed, then compares what each side holds. A caller awaits prepare, run and
 * close in that order. Within run, the agents and tabs are set up first, then steps follow one
 * another until the time is up. Work that outlasts its step is kept in a set, which must be empty
 * before anything is compared. Choices come from one seeded dice, so an added or moved draw
 * changes what a seed plays, and real timing varies besides.
 */
import { mkdtemp, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import type { Browser } from "playwright-core";
import { buildNewWorkspaceRoute } from "../../src/navigation/app-routes.ts";
import { createDice } from "../../tests/fakes/dice.ts";
import { DaemonProcess } from "./daemon-process.ts";
import {
  findHeardFaults,
  findMessageFaults,
  findPageFault,
  findTextFaults,
  patienceMs,
  readHost,
} from "./find-faults.ts";
import { findFreePort } from "./find-free-port.ts";
import { LooseLine } from "../../tests/fakes/loose-line.ts";
import { PlainClient } from "./plain-client.ts";
import { WatchedPage } from "./watched-page.ts";

const workspace = "newer-node";
/**
 * These are the titles of both agents and tabs. Their order matters: the first is shown at the
 * start, and the listener's place here is its place among the hosts in #findFaults.
 */
const names = ["Ada", "Bea", "Cleo"];
/** It runs as a program, which writes down what it hears. */
const listener = "Cleo";
const program = join(import.meta.dirname, "../../tests/small-agent/listening-agent.ts");
/** Most of them start a script. */
const beginnings = ["/handbook", "/handbook", "/calls", "/fail", "How is", "Look at README.md,"];

/** A daemon, a person with one or two tabs, and one more client, for a while in which everything goes wrong. */
export class LivePlay {
  /**
   * Each entry starts with the seconds since the play was made, so 1500 ms gives "1.50".
   */
  readonly steps: string[] = [];
  readonly #dice: ReturnType<typeof createDice>;
  readonly #began = Date.now();
  readonly #browser: Browser;
  readonly #home: string;
  readonly #daemon: DaemonProcess;
  readonly #line: LooseLine;
  readonly #client: PlainClient;
  /** Their ids, by name. */
  readonly #agents = new Map<string, string>();
  /** Where one asks for a new workspace. */
  #newWorkspacePath = "";
  /**
   * Ids of the workspaces that were there before the play asked for any. What is not in here at
   * the end was made by the play.
   */
  readonly #firstWorkspaces = new Set<string>();
  /**
   * Counts only requests that were really entered, as the upper bound for the workspaces found at
   * the end.
   */
  #launches = 0;
  /**
   * Empty until #open is nearly done, then one or two tabs of the same browser context. They share
   * localStorage, so asking the first about messages covers both.
   */
  #pages: WatchedPage[] = [];
  #messages = 0;
  /** What was typed in the tabs. */
  readonly #texts: string[] = [];
  /** What goes on beside the steps. */
  readonly #underWay = new Set<Promise<void>>();
  /**
   * True from the moment a kill is chosen until the daemon has started again. Meanwhile #freeze
   * and #kill do nothing, so two revivals never overlap.
   */
  #isDown = false;

  static async prepare(seed: number, browser: Browser): Promise<LivePlay> {
    const home = await mkdtemp(join(tmpdir(), "ruvak-"));
    const port = await findFreePort();
    // The daemon gets the free port, while the client and the pages use the line's own port. That
    // is how cutting or holding the line reaches them all.
    return new LivePlay(seed, browser, home, port, await LooseLine.open(port));
  }

  private constructor(seed: number, browser: Browser, home: string, port: number, line: LooseLine) {
    this.#dice = createDice(seed);
    this.#browser = browser;
    // Must be set before the daemon's settings are put together, since #heardPath is derived from
    // it.
    this.#home = home;
    this.#line = line;
    const { pick } = this.#dice;
    const habits = [pick([0, 500]), pick([0, 500]), pick([20, 300]), pick(["step", "turn", "now"])];
    this.#daemon = new DaemonProcess(port, {
      RUVAK_HOME: home,
      RUVAK_SPEED: `${pick([5, 20, 100])}`,
      RUVAK_AGENT: [process.execPath, program, this.#heardPath, ...habits].join(" "),
    });
    this.#client = new PlainClient(line.port);
  }

  /** Gives what was wrong at the end. */
  async run(milliseconds: number): Promise<string[]> {
    await this.#open();
    // Picked once for the whole play: either a mixed pace or a hurried one.
    const pauses = this.#dice.pick([
      [0, 20, 100, 500, 1500],
      [0, 0, 5, 20, 100],
    ]);
    // The time is looked at only between steps, so a slow last step can run past the end.
    for (const end = Date.now() + milliseconds; Date.now() < end;) {
      await this.#step();
      await wait(this.#dice.pick(pauses));
    }
    this.#log("the play ends");
    await this.#settle();
    return this.#findFaults();
  }

  get #heardPath(): string {
    return join(this.#home, "heard.txt");
  }

  get daemonLog(): string {
    return this.#daemon.log;
  }

  async close(): Promise<void> {
    // Closes the whole context and so the second tab too. There is no page yet if #open failed
    // early.
    await this.#pages[0]?.close();
    await this.#client.close();
    this.#line.close();
    // The daemon goes before its home directory is removed, so that it does not write there during
    // the removal.
    await this.#daemon.kill("both");
    await rm(this.#home, { recursive: true, maxRetries: 3 });
  }

  #log(step: string): void {
    this.steps.push(`${((Date.now() - this.#began) / 1000).toFixed(2)} ${step}`);
  }

  async #open(): Promise<void> {
    await this.#daemon.start();
    await this.#client.connect();
    const { entries } = await this.#client.fetchWorkspaces();
    const place = entries.find(({ title, name }) => (title ?? name) === workspace)!;
    const { entries: agents } = await this.#client.fetchAgents();
    // The listening provider is taken from an agent that is already there, as its full name is not
    // known here, only how it begins.
    const { provider: listening } = agents.find(({ agent }) => agent.provider.startsWith("listening"))!.agent;
    for (const title of names) {
      const provider = title === listener ? listening : "scripted";
      const config = { provider, cwd: place.workspaceDirectory, title };
      const { id } = await this.#client.createAgent({ config, workspaceId: place.id });
      this.#agents.set(title, id);
    }
    // These entries were fetched before the first request for a workspace below, so none of the
    // play's own gets in.
    for (const { id } of entries) this.#firstWorkspaces.add(id);
    const { projectId, projectRootPath: sourceDirectory } = place;
    const { serverId } = this.#client.getLastServerInfoMessage()!;
    this.#newWorkspacePath = buildNewWorkspaceRoute({ serverId, projectId, sourceDirectory });
    const page = await this.#openPage();
    // The first request also chooses the model in this tab. A tab opened beside it afterwards
    // takes over that this is done, so the order of these two lines matters.
    await this.#createWorkspace(page, "tab 1", 3000);
    this.#pages = this.#dice.roll(2) ? [page] : [page, await page.openBeside()];
    for (const each of this.#pages) await each.showAgent(names[0]!);
    this.#log(`${this.#pages.length} tabs are open`);
  }

  #openPage(): Promise<WatchedPage> {
    return WatchedPage.open(this.#browser, `http://127.0.0.1:${this.#line.port}`, workspace);
  }

  async #step(): Promise<void> {
    const roll = this.#dice.roll(100);
    const page = this.#dice.pick(this.#pages);
    const tab = `tab ${this.#pages.indexOf(page) + 1}`;
    const name = this.#dice.pick(names);
    // The bounds add up: each branch takes what lies between the bound before and its own. A roll
    // of 9 is under 25 and under 13, so the text waits for the agent; a roll of 20 says it at
    // once.
    if (roll < 5) {
      const button = this.#dice.pick(["Stop agent", "Send queued message now"] as const);
      this.#log(`${tab} presses "${button}"`);
      await page.press(button);
    } else if (roll < 25) {
      const text = this.#write();
      const waits = roll < 13;
      this.#texts.push(text);
      this.#log(waits ? `${tab} lets ${text} wait` : `${tab} says ${text}`);
      await page.say(text, waits);
    } else if (roll < 45) {
      const text = this.#write();
      const behavior = this.#dice.pick(["steer", "interrupt"] as const);
      this.#log(`${name} is told ${text} elsewhere (${behavior})`);
      // Not awaited, since the client tries until it has an answer, and that can take as long as
      // the daemon is away. The steps go on meanwhile.
      this.#meanwhile(this.#client.say(this.#agents.get(name)!, text, behavior));
    } else if (roll < 55) {
      this.#log(`${tab} shows ${name}`);
      await page.showAgent(name);
    } else if (roll < 65) {
      this.#log("the lines are cut");
      this.#line.cut();
    } else if (roll < 75) this.#holdLine();
    else if (roll < 82) this.#freeze();
    else if (roll < 90) this.#kill();
    else if (roll < 93) await this.#createWorkspace(page, tab);
    else if (roll < 96) {
      this.#log(`${tab} is loaded anew`);
      await page.load();
    } else {
      const text = this.#write();
      this.#texts.push(text);
      // Waits up to 30 times 100 ms for the app to be connected, so that the cut below hits a line
      // that is in use. After that it goes on regardless.
      for (let tries = 0; tries < 30 && !(await page.isOnline()); tries += 1) await wait(100);
      this.#log(`the lines are cut, ${tab} says ${text}, and is loaded anew as that comes back`);
      this.#line.cut();
      await page.say(text);
      await wait(this.#dice.pick([0, 20, 60, 110]));
      await page.load();
    }
  }

  async #createWorkspace(
    page: WatchedPage,
    tab: string,
    time = this.#dice.pick([0, 20, 100, 300, 3000]),
  ): Promise<void> {
    const text = this.#write();
    // With a locked field nothing was sent, so neither the launch nor the text is counted. Only
    // the number in the text is used up.
    if (!(await page.createWorkspace(this.#newWorkspacePath, text))) return;
    this.#log(`${tab} asks for a workspace that hears ${text}, and is loaded anew ${time} ms later`);
    this.#launches += 1;
    this.#texts.push(text);
    await wait(time);
    await page.load();
  }

  #write(): string {
    // The running number makes each text different, as in "/calls 7", so that one message can be
    // told from another with the same beginning.
    return `${this.#dice.pick(beginnings)} ${(this.#messages += 1)}`;
  }

  /**
   * Takes work that outlasts its step. It leaves the set by itself when it ends, which is what
   * #settle waits for.
   */
  #meanwhile(work: Promise<void>): void {
    this.#underWay.add(work);
    void work.finally(() => this.#underWay.delete(work));
  }

  #holdLine(): void {
    const held = this.#dice.pick([["client"], ["daemon"], ["client", "daemon"]] as const);
    const time = this.#dice.pick([100, 1000, 4000]);
    this.#log(`nothing arrives from ${held.join(" and ")} for ${time} ms`);
    this.#line.hold(...held);
    // The hold ends as work under way, so #settle does not look at the app while the line is still
    // held.
    this.#meanwhile(wait(time).then(() => this.#line.hold()));
  }

  #freeze(): void {
    if (this.#isDown) return;
    const time = this.#dice.pick([100, 1000, 4000]);
    this.#log(`the daemon stands still for ${time} ms`);
    this.#daemon.freeze();
    this.#meanwhile(wait(time).then(() => this.#daemon.thaw()));
  }

  #kill(): void {
    if (this.#isDown) return;
    const part = this.#dice.pick(["worker", "parent", "both"] as const);
    const time = this.#dice.pick([0, 500, 3000]);
    this.#log(`the daemon is killed (${part}), and started ${time} ms later`);
    // Set before anything is awaited, so that the very next step already sees it.
    this.#isDown = true;
    const revive = async () => {
      await this.#daemon.kill(part);
      await wait(time);
      await this.#daemon.start();
      this.#isDown = false;
      this.#log("the daemon is there again");
    };
    this.#meanwhile(revive());
  }

  /** All that is under way comes to its end. */
  async #settle(): Promise<void> {
    while (this.#underWay.size > 0) await Promise.all(this.#underWay);
    const deadline = Date.now() + patienceMs;
    // What is being sent is noted in localStorage, so this covers a second tab too.
    while (await this.#pages[0]!.isSending()) {
      if (Date.now() > deadline) throw new Error("The app never comes to an end with a message");
      await wait(100);
    }
    await this.#client.connect();
    // Tossed once: either each pass below cancels every agent, or all may finish by themselves.
    const isCanceled = this.#dice.roll(2) > 0;
    // An agent that has finished may be sent a message that waited for that, and is then at work again.
    for (let restsSince = Date.now(); ; await wait(300)) {
      const looked = Date.now();
      for (const id of this.#agents.values()) {
        if (isCanceled) await this.#client.cancelAgent(id);
        await this.#client.waitForFinish(id, 0);
      }
      if (!(await this.#pages[0]!.isWaiting()) && !(await this.#pages[0]!.isSending())) break;
      // A pass of more than 1000 ms means that an agent was still busy, so the patience starts
      // anew. Only quick passes, say of 50 ms, let it run out while something still waits.
      if (Date.now() - looked > 1000) restsSince = Date.now();
      if (Date.now() - restsSince > patienceMs) throw new Error("What waits for its agent is never sent");
    }
    // What it was told before it could hear anything goes along with the next message.
    await this.#client.say(this.#agents.get(listener)!, "last", "interrupt");
    // The message above has set the listener to work again, so its end is awaited before the file
    // it writes is read.
    for (const id of this.#agents.values()) await this.#client.waitForFinish(id, 0);
    this.#log("the agents are at rest");
  }

  async #findFaults(): Promise<string[]> {
    // This page has a context of its own and saw nothing of the play. What it shows is the measure
    // for the tabs that lived through it.
    const freshPage = await this.#openPage();
    const faults: string[] = [];
    const hosts = [];
    for (const [name, id] of this.#agents) {
      const host = await readHost(this.#client, id);
      // The agents come in the order of names, so these hosts do too. Those from made workspaces
      // are added later, behind them, which keeps the listener's index right.
      hosts.push(host);
      await freshPage.showAgent(name);
      for (const [index, page] of this.#pages.entries()) {
        await page.showAgent(name);
        const fault = await findPageFault(page, freshPage, id, host);
        if (fault) faults.push(`Tab ${index + 1}, ${name} ${id}: ${fault}`);
      }
    }
    await freshPage.close();
    const { entries: workspaces } = await this.#client.fetchWorkspaces();
    const made = workspaces.filter(({ id }) => !this.#firstWorkspaces.has(id)).map(({ id }) => id);
    const { entries: agents } = await this.#client.fetchAgents();
    for (const { agent } of agents)
      if (made.includes(agent.workspaceId ?? "")) hosts.push(await readHost(this.#client, agent.id));
    const messages = [...this.#client.messages, ...(await this.#pages[0]!.readMessages())];
    const unsent = await this.#pages[0]!.readUnsent();
    // With 3 launches, 1 to 3 made workspaces pass, while 0 or 4 are a fault. Fewer than asked for
    // is allowed, more is not.
    return [
      ...(made.length === 0 || made.length > this.#launches
        ? [`${made.length} workspaces were made, and ${this.#launches} asked for`]
        : []),
      ...this.#pages.flatMap(({ errors }) => errors),
      ...findMessageFaults(messages, hosts),
      ...findHeardFaults(hosts[names.indexOf(listener)]!, await readFile(this.#heardPath, "utf8")),
      // Two tabs share the text of a field, and this play writes in both at once.
      ...(this.#pages.length > 1 ? [] : findTextFaults(this.#texts, hosts, unsent)),
      ...faults,
    ];
  }
}
