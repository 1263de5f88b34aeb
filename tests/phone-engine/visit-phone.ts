import { execFileSync, spawn } from "node:child_process";
import { randomBytes, randomUUID } from "node:crypto";
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { basename, dirname, join } from "node:path";
import { createInterface } from "node:readline";
import { DatabaseSync, type SQLInputValue } from "node:sqlite";
import { speak } from "../tone-speech/tones.ts";

/** How the app is started, and by whom. */
export interface PhoneVisit {
  /** The phone's JavaScript engine. */
  engine: string;
  /** The app, as it ships. */
  bundle: string;
  /** What the phone keeps from one start to the next. */
  home: string;
  /** What the person does: a program over `phone`, which `native-side/hand.js` describes. */
  visit: string;
  /** The port of the daemon that the phone finds at its usual address. Without one none answers there. */
  daemonPort?: number;
  /** It lies on its side, and is wide. */
  isTablet?: boolean;
  /** The link that opens the app. */
  launchUrl?: string;
  /** What a tapped notification, which opens the app, carries. */
  tappedNotification?: Record<string, unknown>;
}

const parts = [
  "engine",
  "intl",
  "react-native",
  "views",
  "expo",
  "media",
  "unistyles",
  "libraries",
  "worklets",
  "skia",
  "hand",
];
const flags = ["-w", "-lazy", "-Xhermes-internal-test-methods", "-Xmicrotask-queue", "-Xes6-proxy"];
/** Questions stand among the lines that the engine prints. */
const mark = "\u0001";
const patienceMs = 60_000;

/**
 * Starts the phone app on the phone's JavaScript engine, plays the world around it, and lets a person use it. Gives what
 * the app and the phone had to say; fails with the same when the app reports a fault or the person finds something amiss.
 */
export async function visitPhone(phone: PhoneVisit): Promise<string[]> {
  const folder = mkdtempSync(join(tmpdir(), "phone-"));
  const answers = join(folder, "answers");
  execFileSync("mkfifo", [answers]);
  const program = join(folder, "program.js");
  writeFileSync(program, buildProgram(phone));

  const world = new World(phone);
  const engine = spawn(phone.engine, [...flags, program, "--", mark, answers], { stdio: ["ignore", "pipe", "pipe"] });
  const lines: string[] = [];
  let isOver = false;
  engine.stderr.on("data", (text) => lines.push(`[engine] ${text}`));
  const patience = setTimeout(() => {
    lines.push("[fault] The visit takes too long.");
    engine.kill();
  }, patienceMs);
  try {
    for await (const line of createInterface({ input: engine.stdout })) {
      if (!line.startsWith(mark)) {
        lines.push(line);
        continue;
      }
      const [question, ...args] = JSON.parse(line.slice(mark.length)) as [string, ...unknown[]];
      isOver = question === "end";
      if (isOver) break;
      await writeFile(answers, JSON.stringify(await world.answer(question, args)));
    }
  } finally {
    clearTimeout(patience);
    engine.kill();
    world.end();
    rmSync(folder, { recursive: true });
  }
  if (!isOver || lines.some((line) => /^\[(fault|fatal|soft)\]/.test(line))) throw new Error(lines.join("\n"));
  return lines;
}

/** What the engine runs: the phone, each part in a scope of its own, then the app, then the person who holds it. */
function buildProgram({ bundle, visit, isTablet, launchUrl, tappedNotification }: PhoneVisit): string {
  const native = parts.map((name) => readFileSync(join(import.meta.dirname, "native-side", `${name}.js`), "utf8"));
  return [
    `globalThis.given = ${JSON.stringify({ isTablet, launchUrl, tappedNotification })};`,
    ...native.map((source) => `(() => {\n${source}\n})();`),
    `hermescli.loadHBC(hermescli.loadFile(${JSON.stringify(bundle)}));`,
    `phone.start(async () => {\n${visit}\n});`,
  ].join("\n");
}

/** What the phone asks of the world. It waits for each answer, so one at a time. */
class World {
  readonly #phone: PhoneVisit;
  readonly #databases = new Map<string, DatabaseSync>();
  readonly #sockets = new Map<number, WebSocket>();
  #events: unknown[][] = [];
  #wake = () => {};

  constructor(phone: PhoneVisit) {
    this.#phone = phone;
  }

  async answer(question: string, args: unknown[]): Promise<{ value?: unknown; error?: string }> {
    const ask = this.#questions[question];
    if (!ask) return { error: `Nobody knows "${question}".` };
    try {
      return { value: (await ask(...args)) ?? null };
    } catch (error) {
      return { error: String(error) };
    }
  }

  end(): void {
    for (const socket of this.#sockets.values()) socket.close();
    for (const database of this.#databases.values()) database.close();
  }

  #tell(...event: unknown[]): void {
    this.#events.push(event);
    this.#wake();
  }

  async #wait(milliseconds: number): Promise<unknown[][]> {
    if (this.#events.length === 0) {
      await new Promise<void>((resolve) => {
        const timer = setTimeout(resolve, milliseconds);
        this.#wake = () => {
          clearTimeout(timer);
          resolve();
        };
      });
    }
    return this.#events.splice(0);
  }

  #runSql(path: string, source: string, bound?: SQLInputValue[]) {
    const database = this.#databases.get(path) ?? new DatabaseSync(join(this.#phone.home, basename(path)));
    this.#databases.set(path, database);
    if (!bound) return database.exec(source);
    const statement = database.prepare(source);
    const columns = statement.columns().map(({ name }) => name);
    if (columns.length === 0) return { rows: [], columns, changes: statement.run(...bound).changes };
    return { rows: statement.all(...bound).map((row) => Object.values(row)), columns, changes: 0 };
  }

  #connect(id: number, url: string, protocols: string[] | null): void {
    const usual = /^ws:\/\/(localhost|127\.0\.0\.1):6767\//;
    const socket = new WebSocket(url.replace(usual, `ws://127.0.0.1:${this.#phone.daemonPort ?? 1}/`), protocols ?? []);
    socket.binaryType = "arraybuffer";
    this.#sockets.set(id, socket);
    socket.addEventListener("open", () => this.#tell("socket", "open", id));
    socket.addEventListener("message", ({ data }) =>
      typeof data === "string"
        ? this.#tell("socket", "message", id, data)
        : this.#tell("socket", "binary", id, Buffer.from(data as ArrayBuffer).toString("base64")),
    );
    socket.addEventListener("close", ({ code, reason }) => this.#tell("socket", "closed", id, code, reason));
    socket.addEventListener("error", () => this.#tell("socket", "failed", id, "The connection failed."));
  }

  /** The phone's files, by their addresses. */
  readonly #disk: Record<string, (path: string, ...args: any[]) => unknown> = {
    exists: (path) => existsSync(path),
    size: (path) => statSync(path).size,
    delete: (path) => rmSync(path, { recursive: true }),
    makeFolder: (path) => void mkdirSync(path, { recursive: true }),
    list: (path) =>
      readdirSync(path, { withFileTypes: true }).map((entry) => ({
        isDirectory: entry.isDirectory(),
        uri: `file://${join(path, entry.name).slice(this.#phone.home.length)}`,
      })),
    read: (path, encoding: "base64" | null) => (encoding ? readFileSync(path, encoding) : [...readFileSync(path)]),
    write(path, content: string | number[], encoding: "utf8" | "base64") {
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(path, typeof content === "string" ? Buffer.from(content, encoding) : Buffer.from(content));
    },
    copy: (path, target: string) => copyFileSync(path, this.#pathOf(target)),
  };

  readonly #pathOf = (uri: string) => join(this.#phone.home, decodeURI(new URL(uri).pathname));
  readonly #shelf = (name: string) => join(this.#phone.home, name);

  // The engine is a program of our own: what it asks is as `native-side/` has it.
  readonly #questions: Record<string, (...args: any[]) => unknown> = {
    wait: (milliseconds: number) => this.#wait(milliseconds),
    manifest: () => JSON.parse(readFileSync(join(import.meta.dirname, "../../app.json"), "utf8")).expo,
    random: (size: number) => [...randomBytes(size)],
    uuid: () => randomUUID(),
    intl: (kind: "Collator", locales: string[] | null, options: object | null, method: "compare", one, other) =>
      new Intl[kind](locales ?? undefined, options ?? undefined)[method](one, other),
    readShelf: (name: string) =>
      existsSync(this.#shelf(name)) ? JSON.parse(readFileSync(this.#shelf(name), "utf8")) : [],
    keepShelf: (name: string, entries: [string, string][]) => writeFileSync(this.#shelf(name), JSON.stringify(entries)),
    sql: (path: string, source: string, bound?: SQLInputValue[]) => this.#runSql(path, source, bound),
    isInTransaction: (path: string) => this.#databases.get(path)?.isTransaction ?? false,
    disk: (work: string, uri: string, ...args) => this.#disk[work]!(this.#pathOf(uri), ...args),
    speak(words: string, rate: number) {
      const pcm = speak(words, rate);
      return Array.from({ length: pcm.length / 2 }, (_, at) => pcm.readInt16LE(at * 2));
    },
    connect: (id: number, url: string, protocols: string[] | null) => this.#connect(id, url, protocols),
    send: (id: number, text: string) => this.#sockets.get(id)?.send(text),
    sendBinary: (id: number, base64: string) => this.#sockets.get(id)?.send(Buffer.from(base64, "base64")),
    close: (id: number, code: number, reason: string) => this.#sockets.get(id)?.close(code, reason),
  };
}
