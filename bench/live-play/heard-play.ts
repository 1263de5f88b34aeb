import { mkdir, mkdtemp, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { createDice } from "../../tests/fakes/dice.ts";
import { LooseLine } from "../../tests/fakes/loose-line.ts";
import { DaemonProcess } from "./daemon-process.ts";
import { findHeardFaults, nameMessage, readHost } from "./find-faults.ts";
import { findFreePort } from "./find-free-port.ts";
import { PlainClient } from "./plain-client.ts";

const program = join(import.meta.dirname, "../../tests/small-agent/listening-agent.ts");

/** Two devices that talk to one slow agent at random moments, while the line is cut and the daemon is killed. */
export class HeardPlay {
  readonly steps: string[] = [];
  readonly #dice: ReturnType<typeof createDice>;
  readonly #home: string;
  readonly #daemon: DaemonProcess;
  readonly #line: LooseLine;
  readonly #clients: readonly PlainClient[];
  readonly #underWay = new Set<Promise<void>>();
  #agentId = "";
  #messages = 0;

  static async prepare(seed: number): Promise<HeardPlay> {
    const home = await mkdtemp(join(tmpdir(), "ruvak-"));
    await mkdir(join(home, "work"));
    const port = await findFreePort();
    return new HeardPlay(seed, home, port, await LooseLine.open(port));
  }

  private constructor(seed: number, home: string, port: number, line: LooseLine) {
    this.#dice = createDice(seed);
    this.#home = home;
    this.#line = line;
    const { pick } = this.#dice;
    const paces = [pick([0, 100, 600]), pick([0, 100, 400]), pick([5, 40])];
    const habits = [...paces, pick(["step", "turn", "now"]), pick([0, 1, 20, 100])];
    this.#log(`it starts, stops, works, hears and goes on by itself like this: ${habits.join(" ")}`);
    this.#daemon = new DaemonProcess(port, {
      RUVAK_HOME: home,
      RUVAK_FOLDER: join(home, "work"),
      RUVAK_AGENT: [process.execPath, program, this.#logPath, ...habits].join(" "),
    });
    this.#clients = [new PlainClient(line.port), new PlainClient(line.port)];
  }

  /** Gives what was wrong at the end. */
  async run(count: number): Promise<string[]> {
    await this.#daemon.start();
    for (const client of this.#clients) await client.connect();
    const { entries } = await this.#clients[0]!.fetchAgents();
    this.#agentId = entries[0]!.agent.id;
    const pauses = this.#dice.pick([
      [0, 5, 20, 80],
      [0, 20, 150, 500],
    ]);
    for (let step = 0; step < count; step += 1) {
      await this.#step();
      await wait(this.#dice.pick(pauses));
    }
    while (this.#underWay.size > 0) await Promise.all(this.#underWay);
    const [client] = this.#clients as [PlainClient];
    await client.connect();
    await client.waitForFinish(this.#agentId);
    // What was stopped before it was heard goes along with the next message.
    this.#log("the last message");
    await client.say(this.#agentId, "last", "interrupt");
    await client.waitForFinish(this.#agentId);
    return this.#findFaults();
  }

  async close(): Promise<void> {
    for (const client of this.#clients) await client.close();
    this.#line.close();
    await this.#daemon.kill("both");
    await rm(this.#home, { recursive: true, maxRetries: 5 });
  }

  get daemonLog(): string {
    return this.#daemon.log;
  }

  get #logPath(): string {
    return join(this.#home, "heard.txt");
  }

  #log(step: string): void {
    this.steps.push(`${Date.now()} ${step}`);
  }

  async #step(): Promise<void> {
    const roll = this.#dice.roll(100);
    const client = this.#dice.pick(this.#clients);
    if (roll < 60) {
      const text = `m${(this.#messages += 1)}`;
      const way = this.#dice.pick(["steer", "steer", "interrupt", "interrupt", "waits"] as const);
      this.#log(`${text} ${way}`);
      this.#meanwhile(this.#say(client, text, way));
    } else if (roll < 85) {
      this.#log("stop");
      this.#meanwhile(client.cancelAgent(this.#agentId).catch(() => {})); // The line was cut.
    } else if (roll < 93) {
      this.#log("the lines are cut");
      this.#line.cut();
    } else if (roll < 97) await this.#restart("the daemon is killed");
    else {
      const text = `m${(this.#messages += 1)}`;
      await this.#say(client, `${text} ${"long ".repeat(600_000)}`, "interrupt");
      const time = this.#dice.pick([0, 10, 30, 60]);
      await wait(time);
      await this.#restart(`${text} is long, and the daemon is killed ${time} ms after it has come`);
    }
  }

  async #restart(reason: string): Promise<void> {
    this.#log(reason);
    await this.#daemon.kill("both");
    await this.#daemon.start();
    this.#log("the daemon is there again");
  }

  async #say(client: PlainClient, text: string, way: "steer" | "interrupt" | "waits"): Promise<void> {
    if (way === "waits") await client.waitForFinish(this.#agentId, 2000).catch(() => {});
    await client.say(this.#agentId, text, way === "steer" ? way : "interrupt");
  }

  #meanwhile(work: Promise<void>): void {
    this.#underWay.add(work);
    void work.finally(() => this.#underWay.delete(work));
  }

  async #findFaults(): Promise<string[]> {
    const host = await readHost(this.#clients[0]!, this.#agentId);
    const said = new Set(host.rows.map(({ item }) => item.type === "user_message" && nameMessage(item.text)));
    const expected = Array.from({ length: this.#messages }, (_, index) => `m${index + 1}`);
    const lost = expected.filter((text) => !said.has(text));
    return [
      ...(lost.length > 0 ? [`These are not in the conversation: ${lost.join(" ")}`] : []),
      ...findHeardFaults(host, await readFile(this.#logPath, "utf8")),
    ];
  }
}
