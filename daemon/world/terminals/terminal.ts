import { spawn, type IPty } from "@lydell/node-pty";
import { Listeners } from "../../../src/base/listeners.ts";
import type { TerminalInputEvent } from "../../../src/protocol/terminal-messages.ts";
import type { TerminalInfo } from "../../../src/protocol/terminal-records.ts";
import { readCommandEnvironment } from "../command-environment.ts";
import { readReport, reportAnswer, reportQuestion, type TerminalCall } from "./program-report.ts";
import { Screen, type ScreenSize } from "./screen.ts";
import { SharedScreen } from "./shared-screen.ts";
import { isShellInFront } from "./shell-in-front.ts";
import { TerminalAttention } from "./terminal-attention.ts";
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
  /** What the project wants typed into it, where that has opened it and not a person. */
  projectsLine?: string | undefined;
}

/** What a terminal has to know of the daemon around it. */
export interface TerminalSurroundings {
  /** Whether programs may tell how they are. */
  hearsReports: () => boolean;
  /** Whether somebody sits at a client that shows the terminal. */
  isPresentAt: (client: object) => boolean;
}

const usualSize: ScreenSize = { rows: 24, cols: 80 };
const longestSide = 1000;
const longestFarewellMs = 1000;
/** In milliseconds: how long a program may take to end once it was interrupted. */
const longestStop = 15_000;
/** Ctrl+C, and the harsher Ctrl+\. */
// eslint-disable-next-line no-control-regex
const interrupts = /^[\x03\x1c]$/;
/** On a line of its own, with a cursor again. */
const startLine = "\r\n\x1b[?25h";
/** A program can put out far more than a screen takes in: then it has to wait. In characters. */
const mostWaiting = 100_000;
/** In milliseconds, from output to a look at which program it may be from. */
const lookPause = 1000;

/** A program at work in a pseudo-terminal. */
export class Terminal {
  /** Calls when its info has changed. */
  readonly changes = new Listeners();
  /** Calls when it wants its person, and nobody looks at it. */
  readonly alarms = new Listeners<TerminalCall>();
  /** Calls when its program has ended. */
  readonly programEnd = new Listeners();
  /** Calls when it is gone. */
  readonly end = new Listeners();
  readonly #start: () => IPty;
  #pty: IPty;
  readonly #screen: Screen;
  readonly #shared: SharedScreen;
  readonly #attention: TerminalAttention;
  #info: TerminalInfo;
  #exitCode: number | null = null;
  /** Its program has ended by a failure of its own, or a signal. */
  #hasFailed = false;
  /** When somebody has last told the program to stop, by the keys for that. */
  #interruptedAt = -Infinity;
  /** Whose window sets the size. */
  #owner: object | undefined;
  #isUnwanted = false;
  #isPersons: boolean;
  #farewell = Promise.resolve();
  #look: NodeJS.Timeout | undefined;

  constructor(
    {
      staysAfterProgram,
      projectsLine,
      command = findShell(),
      args = [],
      size: wanted = usualSize,
      env: more,
      ...info
    }: NewTerminal,
    { hearsReports, isPresentAt }: TerminalSurroundings,
  ) {
    const size = limitSize(wanted);
    this.#info = info;
    this.#screen = new Screen(
      size,
      () => this.#ring(),
      (answer) => this.#pty.write(answer),
    );
    this.#shared = new SharedScreen(this.#screen);
    this.#attention = new TerminalAttention(
      () => this.#shared.isShownTo(isPresentAt),
      (call) => this.alarms.call(call),
    );
    this.#screen.onReport((report) => {
      if (hearsReports()) this.#hear(report);
    });
    const env = { ...readCommandEnvironment(), COLORTERM: "truecolor", RUVAK_TERMINAL: "true", ...more };
    this.#start = () => {
      const pty = spawn(command, args, { ...this.#screen.size, name: "xterm-256color", cwd: info.cwd, env });
      let waiting = 0;
      pty.onData((text) => {
        waiting += text.length;
        if (waiting > mostWaiting) pty.pause();
        if (this.#attention.hasReport) this.#lookSoon();
        this.#shared.write(text, () => {
          const isPaused = waiting > mostWaiting;
          waiting -= text.length;
          if (isPaused && waiting <= mostWaiting) pty.resume();
        });
      });
      pty.onExit(({ exitCode, signal }) =>
        this.#screen.whenShown(() => {
          this.#exitCode = exitCode;
          this.#hasFailed = exitCode !== 0 || Boolean(signal);
          this.forgetReport();
          if (staysAfterProgram && !this.#isUnwanted) this.#sayHowItEnded(exitCode);
          else this.#close();
          this.programEnd.call();
        }),
      );
      return pty;
    };
    this.#pty = this.#start();
    this.#isPersons = projectsLine === undefined;
    if (projectsLine) this.#pty.write(`${projectsLine}\r`);
  }

  /** A person has opened it, or typed into it. */
  get isPersons(): boolean {
    return this.#isPersons;
  }

  get info(): TerminalInfo {
    return this.#info;
  }

  /** Null while its program is at work. */
  get exitCode(): number | null {
    return this.#exitCode;
  }

  /** Its program has failed, and nobody has told it to end, or not to start again. */
  get hasCrashed(): boolean {
    return this.#hasFailed && !this.#isUnwanted && Date.now() - this.#interruptedAt > longestStop;
  }

  /** Starts a program anew that has ended. What it has said before stays. Throws where it can't start. */
  runAgain(): void {
    this.#shared.write(startLine);
    this.#pty = this.#start();
    this.#exitCode = null;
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
    return this.#shared.attach(wanted, () => this.noteLook());
  }

  isShownTo(client: object): boolean {
    return this.#shared.isShownTo((other) => other === client);
  }

  /** Somebody has seen what it wants. */
  noteLook(): void {
    this.#attention.look();
    this.#showActivity();
  }

  /** What its program has said of itself no longer holds. */
  forgetReport(): void {
    clearTimeout(this.#look);
    this.#look = undefined;
    if (!this.#attention.hasReport) return;
    this.#attention.hear(undefined);
    this.#showActivity();
  }

  input(event: TerminalInputEvent, sender: object): void {
    if (event.type === "input" && interrupts.test(event.data)) {
      this.#interruptedAt = Date.now();
      if (this.#exitCode !== null) this.#hasFailed = false; // It is to stay as it is.
    }
    if (this.#exitCode !== null && event.type !== "resize") return;
    if (event.type === "input") {
      this.#isPersons = true;
      this.#pty.write(event.data);
    } else if (event.type === "resize") this.#resize(event, sender);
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
    this.#attention.ring();
    this.#showActivity();
  }

  #hear(text: string): void {
    if (text === reportQuestion) return this.#pty.write(reportAnswer);
    const report = readReport(text);
    if (!report) return;
    this.#attention.hear(report);
    this.#showActivity();
    this.#lookSoon();
  }

  /** A program that is killed says nothing more, but its shell does. */
  #lookSoon(): void {
    this.#look ??= setTimeout(() => {
      this.#look = undefined;
      if (isShellInFront(this.#pty)) this.forgetReport();
    }, lookPause).unref();
  }

  #showActivity(): void {
    const { activity } = this.#attention;
    const { state, attentionReason } = this.#info.activity ?? {};
    if (activity?.state === state && activity?.attentionReason === attentionReason) return;
    this.#change({ activity: activity && { ...activity, changedAt: Date.now() } });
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
