import type { SubPage } from "./menu-path";

const HOVER_OPEN_DELAY = 90;
const HOVER_CLOSE_DELAY = 260;

interface Pages {
  openSub: (page: SubPage) => void;
  closeSub: (depth: number) => void;
}

/** Opens and closes sub-pages once the pointer has made up its mind. One surface plans one thing at a time. */
export class SubPageHover {
  readonly #pages: Pages;
  #plan: { run: () => void; closes: boolean; timer: ReturnType<typeof setTimeout> } | undefined;

  constructor(pages: Pages) {
    this.#pages = pages;
  }

  open(page: SubPage): void {
    this.#start(() => this.#pages.openSub(page), false, HOVER_OPEN_DELAY);
  }

  close(depth: number): void {
    this.#start(() => this.#pages.closeSub(depth), true, HOVER_CLOSE_DELAY);
  }

  cancelClose(): void {
    if (this.#plan?.closes) this.stop();
  }

  /** The pointer is on its way into the open page: the rows that it passes have to wait until it rests. */
  defer(): void {
    if (this.#plan) this.#start(this.#plan.run, this.#plan.closes, HOVER_CLOSE_DELAY);
  }

  stop(): void {
    clearTimeout(this.#plan?.timer);
    this.#plan = undefined;
  }

  #start(run: () => void, closes: boolean, delay: number): void {
    this.stop();
    const timer = setTimeout(() => {
      this.#plan = undefined;
      run();
    }, delay);
    this.#plan = { run, closes, timer };
  }
}
