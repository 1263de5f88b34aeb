import type { SubPage } from "./menu-path";

export const HOVER_OPEN_DELAY = 90;
export const HOVER_CLOSE_DELAY = 260;

interface Pages {
  openSub: (page: SubPage) => void;
  closeSub: (depth: number) => void;
}

/** Opens and closes sub-pages once the pointer has made up its mind. One surface has one of each timer. */
export class SubPageHover {
  readonly #pages: Pages;
  #opening: ReturnType<typeof setTimeout> | undefined;
  #closing: ReturnType<typeof setTimeout> | undefined;

  constructor(pages: Pages) {
    this.#pages = pages;
  }

  open(page: SubPage): void {
    this.stop();
    this.#opening = setTimeout(() => this.#pages.openSub(page), HOVER_OPEN_DELAY);
  }

  close(depth: number): void {
    this.stop();
    this.#closing = setTimeout(() => this.#pages.closeSub(depth), HOVER_CLOSE_DELAY);
  }

  cancelClose(): void {
    clearTimeout(this.#closing);
  }

  stop(): void {
    clearTimeout(this.#opening);
    clearTimeout(this.#closing);
  }
}
