import type { TerminalRestore } from "../../../src/protocol/terminal-messages.ts";
import type { Screen } from "./screen.ts";
import { Viewer, type TerminalView, type WantedView } from "./viewer.ts";

const usualScrollback = 1000;
/** In milliseconds. A program's output comes in thousands of small pieces, and each one costs viewers as much as a big one. */
const gatherMs = 4;

/** A screen, and all who look at it. */
export class SharedScreen {
  readonly #screen: Screen;
  readonly #viewers = new Set<Viewer>();
  #untold = "";
  #toldAt = -Infinity;

  constructor(screen: Screen) {
    this.#screen = screen;
  }

  /** Whether one of these clients shows it. */
  isShownTo(isMeant: (client: object) => boolean): boolean {
    return [...this.#viewers].some(({ wanted }) => isMeant(wanted.client));
  }

  /** Calls back when it is on the screen. */
  write(text: string, onShown = () => {}): void {
    this.#screen.write(text, () => {
      onShown();
      this.#tell(text);
    });
  }

  /** Shows what there is, in the wanted way, and then whatever comes out. Gives back what ends it. */
  attach(wanted: WantedView, onAttached = () => {}): () => void {
    const viewer = new Viewer(wanted, (what) => {
      const whole = what === "everything" && this.#restore(wanted.restore);
      this.#draw(viewer, whole || { type: "output", text: this.#screen.drawRows() });
    });
    let isOver = false;
    this.#screen.whenShown(() => {
      if (isOver) return;
      this.#draw(viewer, this.#restore(wanted.restore));
      this.#viewers.add(viewer);
      onAttached();
    });
    return () => {
      isOver = true;
      viewer.end();
      this.#viewers.delete(viewer);
    };
  }

  /** Tells the viewers that draw the terminal in another size which one it has. */
  showSize(isConcerned: (client: object) => boolean): void {
    for (const viewer of this.#viewers) {
      const { client, restore } = viewer.wanted;
      if (!isConcerned(client)) continue;
      this.#screen.whenShown(() => {
        if (!this.#viewers.has(viewer)) return;
        const lines = Math.min(restore?.scrollbackLines ?? usualScrollback, usualScrollback);
        this.#draw(viewer, { type: "snapshot", state: this.#screen.read(lines) });
      });
    }
  }

  /** Output goes out at once, and what follows closely as one piece. Before the end there is no time to wait for that. */
  tellNow(): void {
    const text = this.#untold;
    this.#untold = "";
    if (!text) return;
    this.#toldAt = performance.now();
    for (const viewer of this.#viewers) viewer.output(text);
  }

  #tell(text: string): void {
    if (!this.#untold) {
      const wait = this.#toldAt + gatherMs - performance.now();
      if (wait > 0) setTimeout(() => this.tellNow(), wait);
      else setImmediate(() => this.tellNow());
    }
    this.#untold += text;
  }

  #draw(viewer: Viewer, view: TerminalView | undefined): void {
    this.tellNow();
    if (view) viewer.show(view);
    const modes = this.#screen.drawModes();
    if (modes) viewer.show({ type: "output", text: modes });
  }

  #restore({ mode, scrollbackLines }: Partial<TerminalRestore> = {}): TerminalView | undefined {
    if (mode === "live") return undefined;
    if (mode === "full-snapshot")
      return { type: "restore", text: this.#screen.draw(scrollbackLines ?? usualScrollback) };
    return { type: "snapshot", state: this.#screen.read(scrollbackLines ?? (mode ? 0 : usualScrollback)) };
  }
}
