import { spawn, type IPty } from "@lydell/node-pty";
import { Listeners } from "../../../src/base/listeners.ts";
import type { TerminalInputEvent, TerminalRestore } from "../../../src/protocol/terminal-messages.ts";
import type { TerminalInfo } from "../../../src/protocol/terminal-records.ts";
import { readCommandEnvironment } from "../command-environment.ts";
import { Screen, type ScreenSize } from "./screen.ts";
import { Viewer, type ShowView, type TerminalView } from "./viewer.ts";

export interface NewTerminal extends Pick<TerminalInfo, "id" | "name" | "cwd" | "workspaceId"> {
  /** The user's shell when left out. */
  command?: string | undefined;
  args?: string[] | undefined;
  size?: ScreenSize | undefined;
  /** Besides the user's own. */
  env?: Record<string, string> | undefined;
  /** It is there to be read when its program has ended, until somebody closes it. */
  staysAfterProgram?: boolean | undefined;
}

const usualSize: ScreenSize = { rows: 24, cols: 80 };
const longestSide = 1000;
const longestFarewellMs = 1000;
/** A program can put out far more than a screen takes in: then it has to wait. In characters. */
const mostWaiting = 100_000;
const usualScrollback = 1000;

/** A program at work in a pseudo-terminal. */
export class Terminal {
  /** Calls when its info has changed. */
  readonly changes = new Listeners();
  /** Calls when it rings and nobody looks. */
  readonly alarms = new Listeners();
  /** Calls when its program has ended. */
  readonly programEnd = new Listeners();
  /** Calls when it is gone. */
  readonly end = new Listeners();
  readonly #pty: IPty;
  readonly #screen: Screen;
  readonly #viewers = new Set<Viewer>();
  #untold = "";
  #info: TerminalInfo;
  #exitCode: number | null = null;
  /** Whose window sets the size. */
  #owner: object | undefined;
  #isUnwanted = false;

  constructor({
    staysAfterProgram,
    command = findShell(),
    args = [],
    size = usualSize,
    env: more,
    ...info
  }: NewTerminal) {
    this.#info = info;
    this.#screen = new Screen(
      size,
      () => this.#ring(),
      (answer) => this.#pty.write(answer),
    );
    const env = { ...readCommandEnvironment(), COLORTERM: "truecolor", ...more };
    this.#pty = spawn(command, args, { ...size, name: "xterm-256color", cwd: info.cwd, env });
    let waiting = 0;
    this.#pty.onData((text) => {
      waiting += text.length;
      if (waiting > mostWaiting) this.#pty.pause();
      this.#screen.write(text, () => {
        waiting -= text.length;
        if (waiting <= mostWaiting) this.#pty.resume();
        this.#tell(text);
      });
    });
    this.#pty.onExit(({ exitCode }) =>
      this.#screen.write("", () => {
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
    setTimeout(() => {
      if (this.#exitCode === null && process.platform !== "win32") this.#pty.kill("SIGKILL");
    }, longestFarewellMs).unref();
  }

  /** Somebody has closed it, though its program may still be at its end. */
  get isUnwanted(): boolean {
    return this.#isUnwanted;
  }

  /** Shows what there is, in the wanted way, and then whatever comes out. Gives back what ends it. */
  attach(wanted: { client: object; restore: TerminalRestore | undefined; show: ShowView }): () => void {
    let isOver = false;
    const viewer = new Viewer(wanted, () => {
      if (!isOver) this.#draw(viewer, this.#restore({ mode: "visible-snapshot", ...wanted.restore }));
    });
    // By then the screen has everything that came out before, and nothing else.
    this.#screen.write("", () => {
      if (isOver) return;
      this.#draw(viewer, this.#restore(wanted.restore));
      this.#viewers.add(viewer);
      if (this.#info.activity) this.#change({ activity: null });
    });
    return () => {
      isOver = true;
      this.#viewers.delete(viewer);
    };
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

  /** Somebody has closed the window: the next one may set the size. */
  disown(sender: object): void {
    if (this.#owner === sender) this.#owner = undefined;
  }

  #resize({ intent, ...wanted }: Extract<TerminalInputEvent, { type: "resize" }>, sender: object): void {
    const [rows = 1, cols = 1] = [wanted.rows, wanted.cols].map((side) =>
      Math.min(longestSide, Math.max(1, Math.floor(side))),
    );
    const { size } = this.#screen;
    if (intent === "claim") this.#owner = sender;
    if (size.rows === rows && size.cols === cols) return;
    const isRefused = intent === "update" && this.#owner !== undefined && this.#owner !== sender;
    if (!isRefused) {
      this.#screen.resize({ rows, cols });
      if (this.#exitCode === null) this.#pty.resize(cols, rows);
    }
    // Whoever draws the terminal in another size than it has hears which one that is.
    for (const viewer of this.#viewers) if ((viewer.client === sender) === isRefused) this.#showSize(viewer);
  }

  #close(): void {
    this.#tellNow();
    this.end.call();
  }

  #sayHowItEnded(exitCode: number): void {
    const text = `\r\n\x1b[0;2mEnded with exit code ${exitCode}\x1b[0m\x1b[?25l`;
    this.#screen.write(text, () => this.#tell(text));
  }

  #showSize(viewer: Viewer): void {
    this.#screen.write("", () => {
      if (!this.#viewers.has(viewer)) return;
      const lines = Math.min(viewer.restore?.scrollbackLines ?? usualScrollback, usualScrollback);
      this.#draw(viewer, { type: "snapshot", state: this.#screen.read(lines) });
    });
  }

  #draw(viewer: Viewer, view: TerminalView | undefined): void {
    this.#tellNow();
    if (view) viewer.show(view);
    const modes = this.#screen.drawInputModes();
    if (modes) viewer.show({ type: "output", text: modes });
  }

  /** The lines of its whole history, as `slice` counts them. */
  readLines(withStyle: boolean): string[] {
    return this.#screen.readLines(withStyle);
  }

  /** What the screen has taken in at one go goes out as one piece. */
  #tell(text: string): void {
    if (!this.#untold) queueMicrotask(() => this.#tellNow());
    this.#untold += text;
  }

  #tellNow(): void {
    const text = this.#untold;
    this.#untold = "";
    if (text) for (const viewer of this.#viewers) viewer.output(text);
  }

  #restore({ mode, scrollbackLines }: Partial<TerminalRestore> = {}): TerminalView | undefined {
    if (mode === "live") return undefined;
    if (mode === "full-snapshot")
      return { type: "restore", text: this.#screen.draw(scrollbackLines ?? usualScrollback) };
    return { type: "snapshot", state: this.#screen.read(scrollbackLines ?? (mode ? 0 : usualScrollback)) };
  }

  #ring(): void {
    if (this.#viewers.size > 0) return;
    this.#change({ activity: { state: "attention", attentionReason: "needs_input", changedAt: Date.now() } });
    this.alarms.call();
  }

  #change(change: Partial<TerminalInfo>): void {
    this.#info = { ...this.#info, ...change };
    this.changes.call();
  }
}

function findShell(): string {
  return process.env["SHELL"] ?? (process.platform === "win32" ? "powershell.exe" : "/bin/sh");
}
