import { spawn, type IPty } from "@lydell/node-pty";
import { Listeners } from "../../../src/base/listeners.ts";
import type { TerminalInputEvent } from "../../../src/protocol/terminal-messages.ts";
import type { TerminalInfo } from "../../../src/protocol/terminal-records.ts";
import { readCommandEnvironment } from "../command-environment.ts";
import { Screen, type ScreenSize } from "./screen.ts";
import { SharedScreen } from "./shared-screen.ts";
import type { WantedView } from "./viewer.ts";

export interface NewTerminal extends Pick<TerminalInfo, "id" | "name" | "cwd" | "workspaceId"> {
  /** The user's shell when left out. */
  command?: string | undefined;
  args?: string[] | undefined;
  size?: ScreenSize | undefined;
  /** Besides the user's own. */
  env?: Record<string, string> | undefined;
  /** It can still be read when its program has ended, until it is closed. */
  staysAfterProgram?: boolean | undefined;
}

const usualSize: ScreenSize = { rows: 24, cols: 80 };
const longestSide = 1000;
const longestFarewellMs = 1000;
/** A program can put out far more than a screen takes in: then it has to wait. In characters. */
const mostWaiting = 100_000;

/** A program at work in a pseudo-terminal. */
export class Terminal {
  /** Calls when its info has changed. */
  readonly changes = new Listeners();
  /** Calls when its bell rings while it is not on anyone's screen. */
  readonly alarms = new Listeners();
  /** Calls when its program has ended. */
  readonly programEnd = new Listeners();
  /** Calls when it is gone. */
  readonly end = new Listeners();
  readonly #pty: IPty;
  readonly #screen: Screen;
  readonly #shared: SharedScreen;
  #info: TerminalInfo;
  #exitCode: number | null = null;
  /** Whose window sets the size. */
  #owner: object | undefined;
  #isUnwanted = false;
  #farewell = Promise.resolve();

  constructor({
    staysAfterProgram,
    command = findShell(),
    args = [],
    size: wanted = usualSize,
    env: more,
    ...info
  }: NewTerminal) {
    const size = limitSize(wanted);
    this.#info = info;
    this.#screen = new Screen(
      size,
      () => this.#ring(),
      (answer) => this.#pty.write(answer),
    );
    this.#shared = new SharedScreen(this.#screen);
    const env = { ...readCommandEnvironment(), COLORTERM: "truecolor", ...more };
    this.#pty = spawn(command, args, { ...size, name: "xterm-256color", cwd: info.cwd, env });
    let waiting = 0;
    this.#pty.onData((text) => {
      waiting += text.length;
      if (waiting > mostWaiting) this.#pty.pause();
      this.#shared.write(text, () => {
        const isPaused = waiting > mostWaiting;
        waiting -= text.length;
        if (isPaused && waiting <= mostWaiting) this.#pty.resume();
      });
    });
    this.#pty.onExit(({ exitCode }) =>
      this.#screen.whenShown(() => {
        this.#exitCode = exitCode;
        if (staysAfterProgram && !this.#isUnwanted) this.#sayHowItEnded(exitCode);
        else this.#close();
        this.programEnd.call();
      }),
    );
  }

  get info(): TerminalInfo {
    return this.#info;
  }

  /** Null while its program is at work. */
  get exitCode(): number | null {
    return this.#exitCode;
  }

  /** With an empty title it goes by its name again. */
  rename(title: string): void {
    this.#change({ title: title || undefined });
  }

  /** Ends its program, and closes it. */
  kill(): void {
    this.#isUnwanted = true;
    if (this.#exitCode !== null) return this.#close();
    this.#pty.kill();
    // A shell that waits for the rest of a key, as after Escape, doesn't hear that its line has gone.
    this.#farewell = new Promise((resolve) => {
      this.programEnd.add(resolve);
      setTimeout(() => {
        if (this.#exitCode === null && process.platform !== "win32") this.#pty.kill("SIGKILL");
        resolve();
      }, longestFarewellMs).unref();
    });
  }

  /** After `kill`: resolves when its program has ended, which it can't put off for long. */
  get farewell(): Promise<void> {
    return this.#farewell;
  }

  /** It was closed, though its program may still be ending. */
  get isUnwanted(): boolean {
    return this.#isUnwanted;
  }

  /** Shows what there is, in the wanted way, and then whatever comes out. Gives back what ends it. */
  attach(wanted: WantedView): () => void {
    return this.#shared.attach(wanted, () => {
      if (this.#info.activity) this.#change({ activity: null });
    });
  }

  input(event: TerminalInputEvent, sender: object): void {
    if (this.#exitCode !== null && event.type !== "resize") return;
    if (event.type === "input") this.#pty.write(event.data);
    else if (event.type === "resize") this.#resize(event, sender);
    else if (this.#screen.wantsMouse) {
      const button = event.button + (event.action === "move" ? 32 : 0);
      this.#pty.write(`\x1b[<${button};${event.col + 1};${event.row + 1}${event.action === "up" ? "m" : "M"}`);
    }
  }

  /** The window that sets the size was closed: the next one may set it. */
  disown(sender: object): void {
    if (this.#owner === sender) this.#owner = undefined;
  }

  #resize({ intent, ...wanted }: Extract<TerminalInputEvent, { type: "resize" }>, sender: object): void {
    const { rows, cols } = limitSize(wanted);
    const { size } = this.#screen;
    if (intent === "claim") this.#owner = sender;
    if (size.rows === rows && size.cols === cols) return;
    const isRefused = intent === "update" && this.#owner !== undefined && this.#owner !== sender;
    if (!isRefused) {
      this.#screen.resize({ rows, cols });
      if (this.#exitCode === null) this.#pty.resize(cols, rows);
    }
    this.#shared.showSize((client) => (client === sender) === isRefused);
  }

  #close(): void {
    this.#shared.tellNow();
    this.end.call();
  }

  #sayHowItEnded(exitCode: number): void {
    this.#shared.write(`\r\n\x1b[0;2mEnded with exit code ${exitCode}\x1b[0m\x1b[?25l`);
  }

  /** The lines of its whole history, as `slice` counts them. */
  readLines(withStyle: boolean): string[] {
    return this.#screen.readLines(withStyle);
  }

  #ring(): void {
    if (this.#shared.isWatched) return;
    this.#change({ activity: { state: "attention", attentionReason: "needs_input", changedAt: Date.now() } });
    this.alarms.call();
  }

  #change(change: Partial<TerminalInfo>): void {
    this.#info = { ...this.#info, ...change };
    this.changes.call();
  }
}

/** Clients may ask for any size, and a screen is kept in memory as a whole. */
const limitSide = (side: number) => Math.min(longestSide, Math.max(1, Math.floor(side)));
const limitSize = ({ rows, cols }: ScreenSize): ScreenSize => ({ rows: limitSide(rows), cols: limitSide(cols) });

function findShell(): string {
  return process.env["SHELL"] ?? (process.platform === "win32" ? "powershell.exe" : "/bin/sh");
}
